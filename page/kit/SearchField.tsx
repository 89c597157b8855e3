/*
 * Draws a controlled search box with an icon at its left and, while there is text, a button at its
 * right that empties it. The text lives with the caller: typing and clearing both go through
 * onChange, and the box shows whatever query comes back.
 */
import clsx from 'clsx';
import { Search, X } from 'lucide-react';
import { type RefObject, useRef } from 'react';
import { TextField } from './Field';
import { IconButton } from './IconButton';

interface SearchFieldProps {
  /** Its accessible name. */
  label: string;
  /** What people can look for. */
  placeholder: string;
  query: string;
  onChange(query: string): void;
  clearLabel?: string;
  maxLength?: number;
  inputRef?: RefObject<HTMLInputElement | null>;
  className?: string;
}

/** Narrows down what is listed beside it. */
export function SearchField(props: SearchFieldProps) {
  const { label, placeholder, query, onChange, clearLabel = '検索をクリア', maxLength, inputRef, className } = props;
  const ownRef = useRef<HTMLInputElement>(null);
  // The caller's ref wins, so that clear and the caller reach the same element.
  const input = inputRef ?? ownRef;
  // The button is drawn only while query has text, so it vanishes on its own press. Moving the
  // focus to the input keeps keyboard users in the field.
  function clear() {
    onChange('');
    input.current?.focus();
  }
  return (
    <div className={clsx('relative', className)}>
      <Search aria-hidden className="pointer-events-none absolute top-1/2 left-3 size-3.5 -translate-y-1/2 text-mute" />
      <TextField
        ref={input}
        aria-label={label}
        placeholder={placeholder}
        maxLength={maxLength}
        value={query}
        onChange={(event) => onChange(event.target.value)}
        className={clsx('w-full px-8.5! text-ellipsis', query && 'border-accent')}
      />
      {query && (
        <IconButton label={clearLabel} onClick={clear} className="absolute top-1/2 right-1 -translate-y-1/2">
          <X className="size-3.5" />
        </IconButton>
      )}
    </div>
  );
}
