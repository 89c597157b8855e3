import { board } from './board';
import { bridge } from './bridge';
import { memory } from './memory';
import { start } from './start';

/** Every figure of `npm run bench`, in the order in which they are taken: one after another, undisturbed. */
const measurements = [start, memory, bridge, ...board];

/** Prints each figure beside its limit. False when one is over it. */
export async function bench(): Promise<boolean> {
  let good = true;
  for (const { name, limit, unit, measure } of measurements) {
    const { value, note } = await measure();
    good &&= value <= limit;
    const remarks = [`at most ${limit}${unit}`, note].filter(Boolean).join('; ');
    console.log(`${value <= limit ? '✓' : '✗'} ${name}: ${value.toFixed(2)}${unit} (${remarks})`);
  }
  return good;
}
