/** A key that belongs to the conversion of Japanese text: it must neither submit nor close anything. */
export const isComposing = (event: KeyboardEvent): boolean => event.isComposing || event.keyCode === 229;

/** Escape that ends a conversion, or folds a select's list: neither closes anything around it. */
export const isFieldsOwnEscape = (event: KeyboardEvent): boolean =>
  // Browsers that do not know ":open" skip it inside ":is()"; their lists take the key before the page does.
  isComposing(event) || Boolean((event.target as Element | null)?.closest?.(':is(select:open)'));
