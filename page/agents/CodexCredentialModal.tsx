import { FolderOpen, Upload } from 'lucide-react';
import { useState } from 'react';
import type { CodexSlot } from '#shared/agents/accounts';
import { Button, Dialog, Field, Fields, Notice, TextArea } from '../kit';

interface CodexCredentialModalProps {
  slot: CodexSlot;
  slotName: string;
  /** A registration for this slot runs. */
  busy: boolean;
  /** What became of the last registration. */
  note: string | null;
  onClose(): void;
  /** Each is true once the credential is registered. */
  onPickFile(slot: CodexSlot): Promise<boolean>;
  onSubmit(slot: CodexSlot, text: string): Promise<boolean>;
}

/** Gives a slot the account of an `auth.json`: a file, or its text. */
export function CodexCredentialModal(props: CodexCredentialModalProps) {
  const { slot, slotName, busy, note, onClose, onPickFile, onSubmit } = props;
  const [text, setText] = useState('');
  /** An older note is not about what people do here. */
  const [tried, setTried] = useState(false);

  async function register(outcome: Promise<boolean>) {
    if (await outcome) onClose();
    else setTried(true);
  }

  return (
    <Dialog
      title={`auth.jsonを登録（${slotName}）`}
      width="medium"
      onClose={onClose}
      closable={!busy}
      // The key is often pressed while a text is pasted, and the text would be gone.
      closeOnEscape={false}
      footer={
        <Button
          tone="accent"
          busy={busy}
          disabled={!text.trim()}
          onClick={() => register(onSubmit(slot, text))}
          icon={<Upload className="size-3.5" aria-hidden />}
        >
          登録
        </Button>
      }
    >
      <Fields busy={busy} className="flex flex-col gap-4">
        <p className="text-sm leading-relaxed">
          Codex CLIの認証ファイル（通常は <code className="font-mono">~/.codex/auth.json</code>
          ）をこの枠としてCloudflareへ登録します。メールアドレスの照合はせず、登録したアカウントがそのままこの枠になります。
          <span className="text-warning">秘密情報を含むため、共有アカウントの範囲で扱ってください。</span>
        </p>
        {tried && !busy && note && <Notice tone="danger">{note}</Notice>}
        <Button
          onClick={() => register(onPickFile(slot))}
          icon={<FolderOpen className="size-3.5" aria-hidden />}
          className="self-start"
        >
          ファイルを選んで登録
        </Button>
        <p className="flex items-center gap-3 text-xs text-mute before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line">
          または内容を貼り付け
        </p>
        <Field label="auth.json の内容">
          <TextArea
            rows={6}
            spellCheck={false}
            autoComplete="off"
            placeholder='{"auth_mode":"chatgpt","tokens":{…}}'
            value={text}
            onChange={(event) => setText(event.target.value)}
            className="font-mono"
          />
        </Field>
      </Fields>
    </Dialog>
  );
}
