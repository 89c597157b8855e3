import { type ComponentProps, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { TextArea } from '../kit';

export interface BodyFieldProps extends Omit<ComponentProps<typeof TextArea>, 'value' | 'onChange' | 'ref'> {
  value: string;
  onChange(value: string): void;
  ref?: RefObject<HTMLTextAreaElement | null>;
}

/**
 * A field for a text that also changes by itself, when an upload ends: the caret and the scrolling stay where
 * the writer has them, while a controlled text area would send both to the end.
 */
export function BodyField({ value, onChange, ref, ...rest }: BodyFieldProps) {
  const own = useRef<HTMLTextAreaElement>(null);
  const field = ref ?? own;
  const [initial] = useState(value);

  useLayoutEffect(() => {
    const element = field.current;
    if (!element || element.value === value) return;
    const { selectionStart, selectionEnd, scrollTop } = element;
    element.value = value;
    element.setSelectionRange(selectionStart, selectionEnd);
    element.scrollTop = scrollTop;
  }, [value, field]);

  return <TextArea ref={field} defaultValue={initial} onChange={(event) => onChange(event.target.value)} {...rest} />;
}
