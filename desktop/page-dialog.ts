/*
 * Builds a small modal form in the page and turns its outcome into a text or null. The exported
 * functions hand `ask` and a question to `window.run`, so `ask` leans only on its argument and on
 * what the page offers. Its promise settles when the dialog closes, whichever way that happens.
 */
import type { OpenWindow } from './open-windows';

interface Question {
  title: string;
  text: string;
  /** The text to edit, when the dialog asks for one. */
  value?: string;
  accept: string;
  cancel?: string;
}

/** Runs in the page: a small dialog in the page's own colours. Gives the text, or null when the user cancels. */
function ask({ title, text, value, accept, cancel }: Question): Promise<string | null> {
  const style = new CSSStyleSheet();
  style.replaceSync(`
    dialog { box-sizing: border-box; width: min(480px, 90vw); padding: 20px; border-radius: 12px;
      border: 1px solid var(--border, GrayText); background: var(--surface-raised, Canvas);
      color: var(--text, CanvasText); font: 13px/1.75 var(--font-sans, system-ui); }
    dialog::backdrop { background: rgb(0 0 0 / 0.3); }
    h1 { margin: 0 0 4px; font-size: 14px; }
    p { margin: 0 0 16px; overflow-wrap: anywhere; }
    input { box-sizing: border-box; width: 100%; margin-bottom: 16px; padding: 6px 10px; font: inherit; color: inherit;
      background: var(--surface, Canvas); border: 1px solid var(--border, GrayText); border-radius: 8px; }
    footer { display: flex; justify-content: flex-end; gap: 8px; }
    button { min-height: 30px; padding: 4px 14px; font: inherit; color: inherit; border-radius: 8px;
      border: 1px solid var(--border, GrayText); background: none; }
    button[value] { border-color: transparent; background: var(--accent, Highlight); color: var(--accent-text, HighlightText); }
    :focus-visible { outline: 2px solid var(--accent, Highlight); outline-offset: 2px; }
  `);
  const host = document.createElement('div');
  // The page's own keys rest while this is open.
  host.dataset.desktop = '';
  // Selectors of the page do not reach into a shadow root, but custom properties are inherited, so
  // the `var()` colours above still follow the page.
  const root = host.attachShadow({ mode: 'closed' });
  root.adoptedStyleSheets = [style];

  const add = <Name extends keyof HTMLElementTagNameMap>(parent: ParentNode, name: Name, words = '') => {
    const element = document.createElement(name);
    element.textContent = words;
    parent.append(element);
    return element;
  };
  const dialog = add(root, 'dialog');
  const form = add(dialog, 'form');
  // Submitting closes the dialog instead of loading an address, and puts the value of the pressed
  // button in `returnValue`.
  form.method = 'dialog';
  add(form, 'h1', title);
  add(form, 'p', text);
  // An empty string still gets a field; only undefined makes this a plain message.
  const field = value === undefined ? null : add(form, 'input');
  if (field) {
    field.value = value ?? '';
    field.ariaLabel = title;
    field.required = true;
  }
  const footer = add(form, 'footer');
  if (cancel) {
    const button = add(footer, 'button', cancel);
    // Not a submit button, so the required field cannot hold it back, and Enter in the field picks
    // the accept button instead.
    button.type = 'button';
    button.onclick = () => dialog.close();
  }
  add(footer, 'button', accept).value = 'accepted';

  document.documentElement.append(host);
  // The host must be in the document by now: `showModal` throws on a detached dialog.
  dialog.showModal();
  field?.focus();
  return new Promise((resolve) => {
    // Cancel and Escape leave `returnValue` empty and give null; accepting without a field gives
    // an empty string.
    dialog.onclose = () => {
      host.remove();
      resolve(dialog.returnValue === 'accepted' ? (field?.value ?? '') : null);
    };
  });
}

/** Asks for a text in a dialog of the window. Null when the user cancels. */
export const askForText = (window: OpenWindow, question: { title: string; text: string; value: string }) =>
  window.run(ask, { ...question, accept: 'OK', cancel: 'キャンセル' });

export const showMessage = (window: OpenWindow, title: string, text: string) =>
  window.run(ask, { title, text, accept: '閉じる' });
