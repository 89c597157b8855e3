/*
 * Checks past which limits a log loses its beginning, and that the time before a line goes while
 * the line's own indentation stays.
 */
import { expect, test } from 'vitest';
import { endOfLog } from './runs';

/**
 * The first line with its line break is three characters long, which is what slice(3) takes off
 * below.
 */
const lines = (count: number) => Array.from({ length: count }, (_, index) => `行${index + 1}`).join('\n');

test.each([
  ['a log of 500 lines is whole', lines(500), lines(500), false],
  ['one of 501 loses its first', lines(501), lines(501).slice(3), true],
  [
    'the time before a line goes',
    '2026-01-09T05:12:01.49Z   indented\nnext\tZ line \n',
    '  indented\nnext\tZ line',
    false,
  ],
  ['one character too many is cut from the front', `a${'b'.repeat(400_000)}`, 'b'.repeat(400_000), true],
])('%s', (_name, text, log, truncated) => {
  expect(endOfLog(text)).toEqual({ log, truncated });
});
