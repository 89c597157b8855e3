/*
 * Wraps the plain body field with a list of people that opens while the caret stands in a mention.
 * Each change, click or released key makes lookUp work out the mention at the caret again; the
 * people offered are derived from that mention on every render, and the list is open exactly while
 * there are some. Choosing a person by key or mouse goes through insert, which hands the new text
 * to the parent by onChange and then puts the caret back. The text itself stays with the parent;
 * only the mention and the highlighted row are kept here.
 */
import clsx from 'clsx';
import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { MentionUser } from '#shared/board/issue';
import { isComposing, useLayer } from '../kit';
import { UserAvatar } from '../shell';
import { BodyField, type BodyFieldProps } from './BodyField';
import { applyMention, filterMentionUsers, getMentionQuery, type MentionQuery } from './mentions';

/** These keys belong to the suggestions; releasing them changes no mention. */
const LIST_KEYS: readonly string[] = ['ArrowDown', 'ArrowUp', 'Enter', 'Tab', 'Escape'];

interface MentionFieldProps extends BodyFieldProps {
  /** What Ctrl+Enter and Command+Enter do. Leave it out whenever the send button is disabled. */
  onSend?: () => void;
}

/** A text field that offers the project's people after an "@". */
export function MentionField({ ref, value, onChange, onSend, className, ...rest }: MentionFieldProps) {
  const own = useRef<HTMLTextAreaElement>(null);
  // The parent's ref wins when there is one, so that both work on the same text area.
  const field = ref ?? own;
  const listId = useId();
  const users = useMentionUsers();
  const [mention, setMention] = useState<MentionQuery | null>(null);
  const [highlighted, setHighlighted] = useState(0);
  const offered = mention ? filterMentionUsers(users, mention.query) : [];
  const isOpen = offered.length > 0;
  const close = () => setMention(null);
  useLayer({ open: isOpen, onEscape: close });

  // Reads the text area and not the value prop: right after onChange the prop still holds the text
  // of the last render. A null result closes the list.
  function lookUp(): void {
    if (!field.current) return;
    setMention(getMentionQuery(field.current.value, field.current.selectionStart));
    // Other matches may stand in the list now, so the highlight returns to the first.
    setHighlighted(0);
  }

  function insert(user: MentionUser | undefined): void {
    const element = field.current;
    if (!element || !mention || !user) return;
    const inserted = applyMention(element.value, element.selectionStart, mention.start, user);
    onChange(inserted.text);
    close();
    // The caret can only be placed once the parent has rendered the longer text, hence the wait
    // for the next frame.
    requestAnimationFrame(() => {
      element.focus();
      element.setSelectionRange(inserted.caret, inserted.caret);
    });
  }

  function handleKey(event: KeyboardEvent): void {
    // While an input method is composing, Enter and the arrows belong to it and must neither
    // choose a person nor send.
    if (isComposing(event.nativeEvent)) return;
    const { key } = event;
    if (isOpen && (key === 'ArrowDown' || key === 'ArrowUp')) {
      event.preventDefault();
      // Going up is a step of length - 1, which keeps the remainder from turning negative: with 3
      // people, up from row 0 gives (0 + 2) % 3 = 2, the last row.
      const step = key === 'ArrowDown' ? 1 : offered.length - 1;
      setHighlighted((highlighted + step) % offered.length);
    } else if (isOpen && (key === 'Enter' || key === 'Tab')) {
      event.preventDefault();
      // Comes before the branch for sending, so Ctrl+Enter in an open list chooses a person and
      // sends nothing.
      insert(offered[highlighted] ?? offered[0]);
    } else if (key === 'Enter' && (event.metaKey || event.ctrlKey)) {
      event.preventDefault();
      onSend?.();
    }
  }

  return (
    <div className={clsx('relative', className)}>
      {isOpen && <Suggestions id={listId} users={offered} highlighted={highlighted} onChoose={insert} />}
      <BodyField
        ref={field}
        value={value}
        onChange={(text) => {
          // The parent learns of the text first; the lookup then relies on the text area alone.
          onChange(text);
          lookUp();
        }}
        onClick={lookUp}
        onKeyUp={(event) => !LIST_KEYS.includes(event.key) && lookUp()}
        onKeyDown={handleKey}
        onBlur={close}
        aria-autocomplete="list"
        aria-controls={isOpen ? listId : undefined}
        aria-activedescendant={isOpen ? `${listId}-${highlighted}` : undefined}
        {...rest}
      />
    </div>
  );
}

interface SuggestionsProps {
  id: string;
  users: readonly MentionUser[];
  highlighted: number;
  onChoose(user: MentionUser): void;
}

function Suggestions({ id, users, highlighted, onChoose }: SuggestionsProps) {
  return (
    <div
      id={id}
      role="listbox"
      aria-label="メンションする人"
      className="floating absolute bottom-full left-0 z-10 mb-1.5 w-64 max-w-full animate-fade-in border-line bg-surface p-1"
    >
      {users.map((user, index) => (
        <div
          key={user.id}
          id={`${id}-${index}`}
          role="option"
          tabIndex={-1}
          aria-selected={index === highlighted}
          onMouseDown={(event) => {
            // Otherwise the press would take the focus out of the text.
            event.preventDefault();
            onChoose(user);
          }}
          className={clsx(
            'flex cursor-pointer items-center gap-2.5 rounded-md px-2 py-1 hover:bg-hover',
            index === highlighted && 'bg-hover',
          )}
        >
          <UserAvatar name={user.name} size={26} />
          <span className="min-w-0">
            <span className="block truncate text-sm font-semibold">{user.name}</span>
            <span className="block truncate text-xs text-mute">@{user.displayName}</span>
          </span>
        </div>
      ))}
    </div>
  );
}

/** Without the list there are no suggestions, and writing goes on. */
function useMentionUsers(): readonly MentionUser[] {
  const [users, setUsers] = useState<readonly MentionUser[]>([]);
  useEffect(() => {
    // Asked for once per mounted field. A refused reply and a rejected promise both leave the list
    // empty.
    quillmark.listUsers().then(
      (reply) => reply.ok && setUsers(reply.users),
      () => {},
    );
  }, []);
  return users;
}
