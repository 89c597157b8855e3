/*
 * Moves through the visit history and lists recently seen tickets. Buttons, keyboard, mouse and
 * desktop commands all end the same way: the store steps back or forward and returns an entry,
 * which `onNavigate` then shows. The listeners are installed once on mount and reach current props
 * through effect events, while the buttons call plain functions of the current render.
 */
import { ChevronLeft, ChevronRight, History } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { quillmark } from '#bridge/page';
import { EmptyState, IconButton, Popover } from '../kit';
import { canGoBack, canGoForward, type HistoryEntry, useNavHistoryStore } from '../shell';
import { installMouseHistoryNav, setMouseNavHandlers } from './mouseHistory';

/**
 * Only decides which modifier the tooltips print; the key handler accepts Ctrl and Command on
 * every platform.
 */
const IS_MAC = /mac/i.test(navigator.platform);
const MOD = IS_MAC ? '⌘' : 'Ctrl+';
/**
 * The numbers that `MouseEvent.button` gives to the two side buttons.
 */
const [BACK_BUTTON, FORWARD_BUTTON] = [3, 4];

/** Back, forward and the tickets seen last; keys, mouse buttons and gestures do the same. */
export function NavHistoryControls({ onNavigate }: { onNavigate(entry: HistoryEntry): void }) {
  const { history, recent, back, forward } = useNavHistoryStore();
  const [listOpen, setListOpen] = useState(false);

  const navigate = useEffectEvent(onNavigate);
  const step = useEffectEvent((direction: 'back' | 'forward') => {
    // The call both moves the position in the store and returns where it landed, so it must be
    // made just once per step. Without an entry there is nowhere to go and nothing happens.
    const entry = direction === 'back' ? back() : forward();
    if (entry) navigate(entry);
  });
  // Apart from `step`, because React allows effect events to be called only from effects, not from
  // click handlers.
  const stepBack = () => show(back());
  const stepForward = () => show(forward());
  const show = (entry: HistoryEntry | null) => entry && onNavigate(entry);

  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      // Shift and Alt are ruled out, so combinations that add them keep their own meaning.
      if (!(event.metaKey || event.ctrlKey) || event.shiftKey || event.altKey) return;
      // The character is tested before the key's position. On a Japanese keyboard "[" sits where
      // `BracketRight` is, and it still means back because this branch comes first.
      if (event.key === '[' || event.code === 'BracketLeft') step('back');
      else if (event.key === ']' || event.code === 'BracketRight') step('forward');
      else if (event.key.toLowerCase() === 'y' || event.code === 'KeyY') setListOpen((open) => !open);
      else return;
      // Reached only by the shortcuts above, so the browser's own action is held back for them and
      // for no other key.
      event.preventDefault();
    };
    const onMouseUp = (event: MouseEvent) => {
      // The desktop has already turned the button into a command of its own.
      if (event.defaultPrevented) return;
      // Other buttons return before `preventDefault`, which leaves ordinary clicks alone.
      if (event.button !== BACK_BUTTON && event.button !== FORWARD_BUTTON) return;
      event.preventDefault();
      step(event.button === BACK_BUTTON ? 'back' : 'forward');
    };
    window.addEventListener('keydown', onKey);
    window.addEventListener('mouseup', onMouseUp);
    installMouseHistoryNav();
    setMouseNavHandlers({ onBack: () => step('back'), onForward: () => step('forward') });
    // The desktop sends the direction itself, so `step` can be handed over as it is.
    const unsubscribe = quillmark.onNavCommand(step);
    return () => {
      window.removeEventListener('keydown', onKey);
      window.removeEventListener('mouseup', onMouseUp);
      unsubscribe();
    };
  }, []);

  return (
    <div className="flex items-center">
      <Popover
        label="最近見たチケット"
        open={listOpen}
        onOpenChange={setListOpen}
        padded={false}
        className="w-96"
        trigger={
          <IconButton label="最近見たチケット" tooltip={`最近見たチケット(${MOD}Y)`} tooltipSide="bottom">
            <History className="size-4" />
          </IconButton>
        }
      >
        <h2 className="px-4 pt-3 pb-2 text-xs font-semibold text-mute">最近見たチケット</h2>
        {recent.length === 0 ? (
          <EmptyState title="まだ履歴がありません。チケット詳細を開くとここに並びます" className="py-6" />
        ) : (
          <ul className="scroll-area max-h-96 px-1.5 pb-1.5">
            {recent.map((entry) => (
              <li key={entry.issueId}>
                <button
                  type="button"
                  onClick={() => {
                    // A chosen ticket is opened directly, without stepping through the history to
                    // reach it.
                    setListOpen(false);
                    onNavigate(entry);
                  }}
                  className="flex min-h-8 w-full cursor-pointer items-center gap-3 rounded-md px-2.5 text-left text-sm hover:bg-hover"
                >
                  <span className="shrink-0 font-mono text-xs text-mute">{entry.identifier}</span>
                  <span className="truncate">{entry.title}</span>
                </button>
              </li>
            ))}
          </ul>
        )}
      </Popover>
      <IconButton
        label="戻る"
        tooltip={`戻る(${MOD}[)`}
        tooltipSide="bottom"
        disabled={!canGoBack(history)}
        onClick={stepBack}
      >
        <ChevronLeft className="size-4" />
      </IconButton>
      <IconButton
        label="進む"
        tooltip={`進む(${MOD}])`}
        tooltipSide="bottom"
        disabled={!canGoForward(history)}
        onClick={stepForward}
      >
        <ChevronRight className="size-4" />
      </IconButton>
    </div>
  );
}
