/** A key that belongs to the conversion of Japanese text: it must neither submit nor close anything. */
export const isComposing = (event: KeyboardEvent): boolean => event.isComposing || event.keyCode === 229;
