/*
 * Checks which member is chosen as a project's agent: its own one first, then the built-in one by
 * name.
 */
import { expect, test } from 'vitest';
import { configuredAgentForTeam } from './agents';

const member = (id: string, name: string, isAgent = true) => ({ id, name, displayName: name, isAgent });
/**
 * The two spaces are deliberate: the name matches the table's entry, which has one, just because
 * both sides are compared in normalised form.
 */
const built = member('m1', 'PELORIN  自動実装エージェント');
const own = member('agent:pelorin', 'エージェント');

// `constructor` is a name that every plain object inherits, so this row fails if the look-up goes
// beyond the table's own keys.
test.each([
  ['the project has one of its own', 'PelorinTeam', [built, own], own],
  ['a person has such an id', 'PelorinTeam', [built, { ...own, isAgent: false }], built],
  ['there are two of its own', 'PelorinTeam', [built, own, member('agent:b', 'B')], undefined],
  ['a built-in project is named by its key', 'pelorin', [member('m2', '別のエージェント'), built], built],
  ['the project is not built in', 'constructor', [built], undefined],
])('finds the agent when %s', (_, project, members, expected) => {
  expect(configuredAgentForTeam(project, members)).toBe(expected);
});
