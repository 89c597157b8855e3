/*
 * Parses lists through one steadyList, so later calls build on what earlier ones left in its
 * memory: toBe proves that a record was reused, toEqual only that its content is right.
 */
import { expect, test } from 'vitest';
import { z } from './schema';
import { steadyList } from './steadyList';

test('an entry that comes again is the same record, wherever it stands, and a changed one is read anew', () => {
  const list = steadyList(z.object({ id: z.string(), title: z.string().trim(), parent: z.string().default('') }));
  const [first, second] = list.parse([
    { id: 'a', title: ' 一 ' },
    { id: 'b', title: '二' },
  ]);
  expect(first).toEqual({ id: 'a', title: '一', parent: '' });
  const again = list.parse([
    { id: 'b', title: '二' },
    { id: 'a', title: ' 一 ', parent: 'b' },
  ]);
  expect(again[0]).toBe(second);
  expect(again[1]).toEqual({ id: 'a', title: '一', parent: 'b' });

  const wrong = list.safeParse([{ id: 'b', title: '二' }, { id: 'a', title: 1 }, null]);
  // The place in the list leads the path; null has no fields, so its path is the place alone.
  expect(wrong.error?.issues.map(({ path }) => path)).toEqual([[1, 'title'], [2]]);
  expect(list.parse([{ id: 'b', title: '二' }])[0]).toEqual(second);
});
