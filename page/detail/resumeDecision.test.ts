/*
 * Feeds decisionOf with advice, a draft, recorded policies and the state of the request, and
 * checks the policy, the answers and the obstacle it gives back. The objects at the top form a
 * base case with nothing in the way. Each test passes decide just the fields that differ, so an
 * obstacle that appears comes from those fields. The first test covers the choice of policy, the
 * second the obstacles, and the last the answers to requirements.
 */
import { expect, test } from 'vitest';
import type { RescuePreflight, RescueReadiness, RescueRequirement } from '#shared/implementation/rescue';
import type { RescueEntry } from './rescueStore';
import { decisionOf, EMPTY_DRAFT, type ResumeDraft } from './resumeDecision';
import type { ResumeState } from './resumeRequest';

/**
 * Label and answer repeat the id, so the expected answers below can be read as ids.
 */
const choice = (id: string, blocker?: string) => ({ id, label: id, answer: id, impact: '', blocker });
/**
 * The recommended choice is free to take, while "stop" has a blocker and keeps the resume from
 * being sent even when chosen.
 */
const chosen: RescueRequirement = {
  id: 'how',
  kind: 'decision',
  question: 'どう直すか',
  recommendedAnswer: null,
  recommendedChoiceId: 'ask',
  choices: [choice('ask'), choice('oldest'), choice('stop', '依頼が終わるまで始められません')],
};
/**
 * Has a recommended answer but no choices. The tests expect that text not to be filled in: the
 * question counts as open until an answer is given.
 */
const written: RescueRequirement = { id: 'when', kind: 'decision', question: 'いつか', recommendedAnswer: '今日' };
const resolution = {
  policy: '候補を並べる',
  scope: '',
  outcome: '',
  requiresHumanMerge: false,
  requiresNoDeployment: false,
};
/**
 * No requirements and a resolution at hand, so the base case proposes the resolution's policy,
 * 候補を並べる.
 */
const readiness: RescueReadiness = {
  disposition: 'resume_implementation',
  requirements: [],
  resolution,
  reviewed: true,
  sourceRevision: null,
  generationId: 'g1',
};
/**
 * Its recommendation is the policy expected for the source "ai", once the resolution is taken
 * away.
 */
const advice: RescueEntry = {
  sourceKey: '',
  status: 'done',
  diagnosis: null,
  recommendation: '順に直す',
  source: 'ai',
  by: null,
  error: null,
  laps: 1,
  startedAt: 0,
  readiness,
};
/**
 * An execution to take up again and no blockers; setting the execution to null is a case of its
 * own below.
 */
const preflight: RescuePreflight = {
  version: 1,
  changeSeq: 1,
  sourceRevision: '',
  execution: { execution_id: 'e1', status: '', error_code: null, updated_at: '', created_at: '' },
  blockers: [],
  confirmations: [],
};
/**
 * Nothing is being checked or sent, and no earlier request is open.
 */
const request: ResumeState = {
  preflight,
  checking: false,
  checkError: null,
  sending: false,
  open: null,
  receipt: null,
  progress: null,
  error: null,
};

/**
 * Partial allows an explicit undefined here, which several cases use to take a field of the base
 * away.
 */
interface Changes {
  entry?: Partial<RescueEntry>;
  readiness?: Partial<RescueReadiness>;
  preflight?: Partial<RescuePreflight>;
  request?: Partial<ResumeState>;
  draft?: Partial<ResumeDraft>;
  studyAdvice?: string | null;
}
/**
 * The entry's own changes are spread last, so an entry with readiness undefined loses the
 * readiness altogether, whatever was merged before. The one recorded policy is the text that the
 * case "a recorded policy" repeats.
 */
const decide = (changes: Changes = {}) =>
  decisionOf({
    entry: { ...advice, readiness: { ...readiness, ...changes.readiness }, ...changes.entry },
    studyAdvice: changes.studyAdvice,
    recorded: [{ by: '', createdAt: '', policy: '記録済みの方針' }],
    draft: { ...EMPTY_DRAFT, ...changes.draft },
    request: { ...request, preflight: { ...preflight, ...changes.preflight }, ...changes.request },
  });
/**
 * The const assertion keeps "custom" a literal, which the type of a draft's source needs.
 */
const own = (policy: string) => ({ draft: { source: 'custom', policy } as const });

test('the first policy that can be sent is proposed, and the person may choose another', () => {
  const withoutResolution = { readiness: { resolution: undefined } };
  // Advice that asks for a human decision and has no readiness: neither the resolution nor the
  // recommendation can be proposed.
  const held = { ...withoutResolution, entry: { recommendation: '人間の判断が必要です', readiness: undefined } };
  // The resolution comes before the study's advice, the recommendation comes next, and the study
  // gets its turn when that text is held back.
  expect(decide({ studyAdvice: '調べた' })).toMatchObject({ source: 'guided', policy: '候補を並べる' });
  expect(decide({ ...withoutResolution, studyAdvice: '調べた' })).toMatchObject({ source: 'ai', policy: '順に直す' });
  expect(decide({ ...held, studyAdvice: '調べた' })).toMatchObject({
    source: 'investigation',
    policy: '調べた',
    heldPhrase: '人間の判断が必要',
  });
  // Null differs from leaving the advice out: null still yields a policy, one that points to the
  // comment with the findings. In the next line it is undefined, and no source is left.
  expect(decide({ ...held, studyAdvice: null }).policy).toBe('調査結果コメントの推奨対応に従って実装する');
  // Choosing the held advice by hand does not bring it back; the policy stays blank.
  expect(decide({ ...held, draft: { source: 'ai' } })).toMatchObject({ source: null, policy: '' });
  // The person's own policy is trimmed before use.
  expect(decide(own(' 私の方針 '))).toMatchObject({ source: 'custom', policy: '私の方針' });
});

// The last column is a fragment of the expected obstacle, or null where the resume may be sent. A
// missing review alone is not held against it, since the resume itself settles that blocker. The
// same requirement stops the resume as a decision or as something external, but not as an
// approval. An empty object is expected to be enough for an open request.
test.each<[string, Changes, string | null]>([
  ['nothing', {}, null],
  ['blockers that the resume settles', { preflight: { blockers: ['独立レビュー済みの条件情報がありません。'] } }, null],
  ['a request whose outcome is unknown', { request: { open: {} as ResumeState['open'] } }, '受付結果が不確実です'],
  ['a recorded policy', own('記録済みの方針'), '同じ内容の方針が記録済みです'],
  ['a policy that says to wait', own('再開しない'), '再開しない趣旨の方針は送信できません'],
  ['conditions that are being read', { request: { checking: true } }, '最新の再開条件を確認中です'],
  ['a blocker', { preflight: { blockers: ['停止中です'] } }, '再開できません: 停止中です'],
  ['an answer that is missing', { readiness: { requirements: [written] } }, '候補を選んでください'],
  ['something outside the console', { readiness: { requirements: [{ ...written, kind: 'external' }] } }, '候補を'],
  ['an approval, given elsewhere', { readiness: { requirements: [{ ...written, kind: 'approval' }] } }, null],
  ['a blank policy', own('  '), '再開できません'],
  ['no run to take up again', { preflight: { execution: null } }, '再開できる実行がありません'],
  ['advice that the platform did not write', { entry: { readiness: undefined } }, '先に「AIで生成し直す」'],
])('%s: the way is free or says why not', (_name, changes, obstacle) => {
  // Null is compared exactly, so a case that should be free fails on whatever text turns up.
  const told = decide(changes).obstacle;
  if (obstacle === null) expect(told).toBeNull();
  else expect(told).toContain(obstacle);
});

// The columns are the changes, the expected answers and whether the resume is free. The person's
// answer goes before the one of the earlier decision, and that before the recommended choice. An
// earlier answer whose id is no longer among the choices falls back to "ask". A draft's answer
// carries its question: 誰が does not match いつか, so that answer is dropped.
test.each<[string, Changes, Record<string, string>, boolean]>([
  ['the recommended choice', {}, { how: 'ask' }, false],
  [
    'the answers of the decision before',
    { preflight: { previousAnswers: { how: 'oldest', when: '明日' } } },
    { how: 'oldest', when: '明日' },
    true,
  ],
  ['no choice that there is no more', { preflight: { previousAnswers: { how: 'gone' } } }, { how: 'ask' }, false],
  [
    "the person's own before all",
    {
      preflight: { previousAnswers: { how: 'oldest' } },
      draft: {
        answers: { how: { question: 'どう直すか', answer: 'stop' }, when: { question: 'いつか', answer: '今日' } },
      },
    },
    { how: 'stop', when: '今日' },
    false,
  ],
  [
    'none that was given to another question',
    { draft: { answers: { when: { question: '誰が', answer: '高梨' } } } },
    { how: 'ask' },
    false,
  ],
])('the answers are %s', (_name, changes, answers, isFree) => {
  // Both requirements are asked in every case, so the recommended choice alone leaves "when"
  // unanswered and the way closed.
  const decision = decide({ ...changes, readiness: { requirements: [chosen, written] } });
  expect(decision.answers).toEqual(answers);
  // The same message is expected for an answer that is missing and for a choice with a blocker:
  // with "stop" and 今日 both questions are answered, yet the resume is not free.
  expect(decision.obstacle).toBe(isFree ? null : '候補を選んでください');
});
