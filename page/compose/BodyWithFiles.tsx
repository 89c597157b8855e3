/*
 * Joins a text field and its attachments, so that typing, pasting an image and picking a file all
 * work on one text. The caller owns the text and the files, and the upload hook gets the same
 * `changeText` as the typing.
 */
import { Field } from '../kit';
import { AttachmentList } from './AttachmentList';
import { type Attachments, type ChangeText, useAttachmentUpload } from './attachmentUpload';
import { BodyField, type BodyFieldProps } from './BodyField';

interface BodyWithFilesProps extends Pick<BodyFieldProps, 'value' | 'rows' | 'grow' | 'placeholder'> {
  label: string;
  maxLength: number;
  /**
   * Takes a function from the present text to the next. Typing ignores the present text and passes
   * `() => text`.
   */
  changeText: ChangeText;
  files: Attachments;
  /** Beside the button that adds a file. */
  message: string;
  messageTone?: 'error' | 'muted';
}

/** The text of a ticket, with the files that it links to. What is too long is said and not cut off. */
export function BodyWithFiles(props: BodyWithFilesProps) {
  const { label, value, maxLength, changeText, files, message, messageTone, ...field } = props;
  const { attachments, uploading, pasteImage, pickFiles, removeAttachment } = useAttachmentUpload(changeText, files);
  // With a limit of 20,000, a text of 20,000 passes and one of 20,001 shows the error. An emoji
  // can count as two or more.
  const isTooLong = value.length > maxLength;
  return (
    <div className="flex flex-col gap-2">
      <Field
        label={label}
        error={isTooLong && `${value.length.toLocaleString()}文字あります（${maxLength.toLocaleString()}文字まで）`}
      >
        <BodyField
          value={value}
          onChange={(text) => changeText(() => text)}
          onPaste={pasteImage}
          className="text-base!"
          {...field}
        />
      </Field>
      <AttachmentList
        attachments={attachments}
        uploading={uploading}
        onPick={pickFiles}
        onRemove={removeAttachment}
        label="ファイルを添付"
        message={message}
        messageTone={messageTone}
      />
    </div>
  );
}
