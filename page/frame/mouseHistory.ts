/**
 * Browser-level back and forward gestures become steps through the console's own history. The page's
 * browsing history rests on the middle one of three states; whoever leaves it is sent back there.
 */

const STATE_KEY = 'quillmarkNavSentinel';
const [BEFORE, REST, AFTER] = [0, 1, 2];

let installed = false;
let handlers = { onBack: () => {}, onForward: () => {} };

export function setMouseNavHandlers(next: typeof handlers): void {
  handlers = next;
}

export function installMouseHistoryNav(): void {
  if (installed) return;
  installed = true;
  history.replaceState({ [STATE_KEY]: BEFORE }, '');
  history.pushState({ [STATE_KEY]: REST }, '');
  history.pushState({ [STATE_KEY]: AFTER }, '');
  // Moves that the sentinel makes itself are ignored until they arrive at the middle.
  let settling = true;
  history.back();
  window.addEventListener('popstate', ({ state }) => {
    const position = state?.[STATE_KEY];
    if (position === REST) {
      settling = false;
    } else if (!settling && position === BEFORE) {
      settling = true;
      history.forward();
      handlers.onBack();
    } else if (!settling && position === AFTER) {
      settling = true;
      history.back();
      handlers.onForward();
    }
  });
}
