/*
 * Checks which layer hears Escape and what happens to the key event, using fresh stacks and plain
 * objects in place of DOM events. The helper openLayers fills a stack with layers that record and
 * close themselves, and press sends one key through handleKey and reports how the event was
 * treated.
 */
import { expect, test } from 'vitest';
import { createLayerStack, type LayerLevel } from './layers';

/**
 * Each layer notes its level in heard and then removes itself, so the next press meets the layer
 * below. Levels are opened in the order given.
 */
function openLayers(...levels: LayerLevel[]) {
  const stack = createLayerStack();
  const heard: LayerLevel[] = [];
  const layers = levels.map((level) => {
    const layer = stack.create(level);
    const close = stack.add(layer);
    layer.onEscape = () => {
      heard.push(level);
      close();
    };
    return layer;
  });
  return { stack, layers, heard };
}

/**
 * Returns the calls made on the event, in order. An empty list means that the stack left the key
 * alone.
 */
function press(stack: ReturnType<typeof createLayerStack>, key = 'Escape', more: Partial<KeyboardEvent> = {}) {
  const calls: string[] = [];
  const event = {
    key,
    ...more,
    preventDefault: () => calls.push('prevented'),
    stopImmediatePropagation: () => calls.push('stopped'),
  };
  stack.handleKey(event as unknown as KeyboardEvent);
  return calls;
}

test('each press of Escape closes the layer on top, whatever the order of opening', () => {
  const { stack, heard } = openLayers('lightbox', 'front', 'page', 'newTicketDrawer', 'drawer', 'activeDrawer');
  // The levels begin at 400, 200, 80, 60, 40 and 0, which gives the order expected below, although
  // the page was opened third.
  for (let presses = 0; presses < 6; presses += 1) expect(press(stack)).toEqual(['prevented', 'stopped']);
  expect(heard).toEqual(['lightbox', 'front', 'newTicketDrawer', 'activeDrawer', 'drawer', 'page']);
  // With no layer left, the key passes through untouched.
  expect(press(stack)).toEqual([]);
});

test('of one kind the later layer lies above, also when it is added first', () => {
  const stack = createLayerStack();
  // The order is taken at create, so outer gets 1 and inner 2. Added the other way round, they
  // still get the z-indexes 200 and 201.
  const outer = stack.create('front');
  const inner = stack.create('front');
  stack.add(inner);
  stack.add(outer);
  expect(stack.zIndexOf(inner)).toBeGreaterThan(stack.zIndexOf(outer));
  let closed = '';
  inner.onEscape = () => {
    closed = 'inner';
  };
  press(stack);
  expect(closed).toBe('inner');
});

test('a layer that refuses the key keeps it from everything below', () => {
  const { stack, layers, heard } = openLayers('drawer', 'front');
  if (layers[1]) layers[1].onEscape = undefined;
  expect(press(stack)).toEqual(['prevented', 'stopped']);
  expect(heard).toEqual([]);
});

test.each([
  ['ends a Japanese conversion', { isComposing: true }],
  ['ends a conversion in browsers that only mark the key', { keyCode: 229 }],
  ['folds the list of a select', { target: { closest: () => ({}) } as unknown as EventTarget }],
])('Escape that %s closes nothing, and the browser still acts on it', (_, more) => {
  const { stack, heard } = openLayers('drawer');
  expect(press(stack, 'Escape', more)).toEqual(['stopped']);
  expect(heard).toEqual([]);
});

test('a key held down closes one layer', () => {
  const { stack, heard } = openLayers('drawer', 'front');
  press(stack);
  // The first press has closed front, so drawer is now on top; the repeat is swallowed without
  // reaching it.
  press(stack, 'Escape', { repeat: true });
  expect(heard).toEqual(['front']);
});
