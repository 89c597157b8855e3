/*
 * Checks that the labels written for an incident are read back as the same incident, and which
 * workflow state a new one gets. The first test takes its labels from `incidentLabelSpecs`, so
 * writing and reading cannot drift apart unnoticed.
 */
import { expect, test } from 'vitest';
import type { WorkflowState } from '../board/board';
import { incidentCreateState, incidentLabelSpecs, incidentSeverityFromLabels, isIncidentIssue } from './incidentLabels';

test('a ticket with the labels of an incident is recognised as that incident', () => {
  for (const severity of ['P0', 'P1'] as const) {
    const labels = incidentLabelSpecs(severity);
    expect([isIncidentIssue(labels), incidentSeverityFromLabels(labels)]).toEqual([true, severity]);
  }
  // P0 wins although P1 stands first: the order of the severities decides, not that of the labels.
  expect(incidentSeverityFromLabels([{ name: '障害:P1' }, { name: '障害:P0' }])).toBe('P0');
  // The whole name must match; a shared beginning is not enough.
  expect(isIncidentIssue([{ name: '障害対応中' }])).toBe(false);
});

// Each state is written as name:type, and its index becomes its position. The preferred name wins
// even from second place, and a state of type duplicate is not offered.
test.each([
  [['未対応:unstarted', '課題発生:backlog'], '課題発生'],
  [['実装中:started', '未対応:unstarted'], '未対応'],
  [['課題発生:duplicate', '受付:backlog'], undefined],
])('of %j an incident starts in %s', (states, name) => {
  const workflow = states.map((text, position): WorkflowState => {
    const [stateName = '', type = ''] = text.split(':');
    return { id: text, name: stateName, type, position, color: '' };
  });
  expect(incidentCreateState(workflow)?.name).toBe(name);
});
