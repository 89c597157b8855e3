/*
 * Joins the advice for a stuck ticket, the person's draft and the state of the resume request into
 * one tab. The advice entry comes from the rescue store, while request and draft live in two
 * stores obtained per ticket id. From these, together with the ticket's comments, decisionOf
 * derives one decision, which feeds the policy cards, the warning, the questions and the footer.
 * Edits go back only into the draft store, and the next render derives the decision again.
 */
import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import type { BoardIssue, WorkflowState } from '#shared/board/board';
import type { IssueDetail } from '#shared/board/issue';
import { usesFableImplementation } from '#shared/board/labels';
import { countImplementationLaps } from '#shared/board/states';
import type { RescueRequirement } from '#shared/implementation/rescue';
import { Notice } from '../kit';
import { PolicyCards } from './PolicyCards';
import { SectionTitle } from './parts';
import { AdvicePlaceholders, AdviceSource, RecordedPolicies, StuckNote } from './RescueAdvice';
import { RescueDecisions } from './RescueDecisions';
import { ResumeFooter } from './ResumeFooter';
import { buildRescueRequest, useRescueStore } from './rescueStore';
import { decisionOf, type ResumeDraft } from './resumeDecision';
import { extractInvestigationRecommendation, latestInvestigationReport, recordedPolicies } from './resumePolicy';
import { resumeRequestOf } from './resumeRequest';
import { TicketText } from './TicketText';

interface RescueTabProps {
  issue: BoardIssue;
  teamName: string;
  detail: IssueDetail;
  states: readonly WorkflowState[];
}

/** Where a person decides how an agent goes on with a ticket that it gave up. */
export function RescueTab({ issue, teamName, detail, states }: RescueTabProps) {
  // Undefined as long as the store has no entry for this ticket, hence the optional chaining on it
  // further down.
  const entry = useRescueStore(({ entries }) => entries[issue.id]);
  // The effects below depend on this object: a different one makes them leave the old request and
  // check the new one.
  const resume = resumeRequestOf(issue.id);
  const request = useStore(resume.store);
  const draft = useStore(resume.draft);
  // Read from the ticket once, on mount. Later updates of the detail do not override what the
  // person has switched.
  const [fableEnabled, setFable] = useState(() => usesFableImplementation(detail));
  // Keyed on the comments alone, so a render caused by typing in the draft does not search them
  // again.
  const report = useMemo(() => latestInvestigationReport(detail.comments), [detail.comments]);
  const recorded = useMemo(() => recordedPolicies(detail.comments), [detail.comments]);
  const laps = countImplementationLaps(detail.stateChanges);
  // Stays undefined without a report; PolicyCards gets null instead.
  const studyAdvice = report && extractInvestigationRecommendation(report.body);
  const decision = decisionOf({ entry, studyAdvice, recorded, draft, request });
  // Policy and answers are frozen while a request is on its way, while one is still open, and once
  // there is a receipt, so that the form cannot drift away from what was sent.
  const isLocked = request.sending || request.open !== null || request.receipt !== null;

  // Without an entry or its readiness, the two names are undefined and the requirements are an
  // empty list.
  const { generationId, resolution, requirements = [] } = entry?.readiness ?? {};
  // Any of these may change what the server asks for.
  useEffect(() => {
    // Runs on mount and again whenever the ticket is updated, new advice has been generated or the
    // advice changes its stale mark.
    resume.check();
  }, [resume, detail.updatedAt, generationId, entry?.stale]);
  // Returns leave as the cleanup, so it runs on unmount or when the request object changes, not on
  // mount.
  useEffect(() => resume.leave, [resume]);
  const { receipt } = request;
  // Starts once a receipt exists. What watch returns serves as the cleanup, so a new receipt ends
  // the previous watch first.
  useEffect(() => (receipt ? resume.watch(receipt) : undefined), [resume, receipt]);

  // The store merges a partial state, so changing the policy keeps the answers and the reverse.
  const change = (changes: Partial<ResumeDraft>) => resume.draft.setState(changes);
  // Copies the existing answers before adding this one, because the merge is shallow and would
  // otherwise drop them. With q1 answered, answering q2 yields both; answering q1 again replaces
  // it.
  const decide = ({ id, question }: RescueRequirement, answer: string) =>
    change({ answers: { ...draft.answers, [id]: { question, answer } } });
  // Other kinds of requirement get no question here, and without a resolution the whole section is
  // left out.
  const decisions = resolution ? requirements.filter(({ kind }) => kind === 'decision') : [];

  return (
    <div className="flex h-full flex-col">
      <div className="scroll-area flex min-h-0 flex-1 flex-col gap-4 px-5 py-4">
        <StuckNote stateName={states.find(({ id }) => id === issue.stateId)?.name} laps={laps} />
        <AdviceSource
          entry={entry}
          laps={laps}
          onRegenerate={() => useRescueStore.getState().regenerate(buildRescueRequest(teamName, issue, detail))}
        />
        {entry?.error && <Notice tone="warning">{entry.error}</Notice>}
        {recorded.length > 0 && <RecordedPolicies policies={recorded} />}
        {entry?.status === 'loading' && <AdvicePlaceholders />}
        {entry?.diagnosis && (
          <section>
            <SectionTitle title="何で詰まっているか(指摘内容の整理)" />
            <div className="mt-2">
              <TicketText identifier={issue.identifier}>{entry.diagnosis}</TicketText>
            </div>
          </section>
        )}
        <PolicyCards
          entry={entry}
          report={report}
          studyAdvice={studyAdvice ?? null}
          decision={decision}
          customPolicy={draft.policy}
          disabled={isLocked}
          onChange={change}
        />
        {decision.holdPhrase && (
          <Notice tone="warning">
            {`方針に再開しない趣旨の表現(「${decision.holdPhrase}」)があります。この方針では再開できません。実装する具体的な内容を入力してください`}
          </Notice>
        )}
        {decisions.length > 0 && (
          <section aria-label="候補を選ぶ">
            <SectionTitle title="候補を選ぶ" />
            <p className="mt-1 mb-3 text-xs text-mute">実装に使う案を選んでください。</p>
            <RescueDecisions
              requirements={decisions}
              answers={decision.answers}
              onChange={decide}
              disabled={isLocked}
            />
          </section>
        )}
      </div>
      <ResumeFooter
        request={request}
        obstacle={decision.obstacle}
        fableEnabled={fableEnabled}
        onFable={setFable}
        onCheck={resume.check}
        onRetry={resume.retry}
        onSend={() => {
          // Sends the derived decision, not the raw draft, so what goes out is what the cards and
          // questions displayed. It is tied to the generation of advice it was based on, and
          // nothing is sent without one.
          const { policy, answers } = decision;
          if (generationId) resume.send({ generationId, policy, answers, fableEnabled });
        }}
      />
    </div>
  );
}
