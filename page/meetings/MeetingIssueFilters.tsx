/*
 * Renders the bar of conditions above the ticket list and turns its inputs into validated filters.
 * The incoming filters are flattened once into plain strings for the controls. A change to a
 * condition goes through apply, which merges it, cancels a waiting call, converts the strings back
 * to filters, checks them against the schema and hands the result to onApply. Keywords are handed
 * on after a pause, the other conditions at once. While an input method is composing text, the
 * field follows the typing but nothing is handed on.
 */
import { useEffect, useRef, useState } from 'react';
import { firstProblem } from '#shared/lib/schema';
import { type MeetingIssueFilters as Filters, meetingIssueFiltersSchema } from '#shared/meetings/meetingIssues';
import { Button, Field, Select, TextField } from '../kit';

export interface Choice {
  id: string;
  name: string;
}

interface MeetingIssueFiltersProps {
  /** What the bar starts from; afterwards it holds what people enter. */
  filters: Filters;
  states: readonly Choice[];
  members: readonly Choice[];
  projects: readonly Choice[];
  /**
   * Has to equal the id of an entry in projects, or be empty for all projects, so that the select
   * can show it.
   */
  projectName: string;
  projectsLoading: boolean;
  /**
   * Gets an empty string when all projects are chosen.
   */
  onProject(name: string): void;
  onApply(filters: Filters): void;
}

/**
 * A further keystroke restarts the pause: three letters typed 100 ms apart lead to one call, 300
 * ms after the last.
 */
const TYPING_MS = 300;
/**
 * One select offers both status words such as "active" and single states by id; the prefix tells
 * the two apart.
 */
const STATE = 'state:';
const UNASSIGNED = 'unassigned';
const EMPTY = { query: '', state: '', assignee: '', from: '', to: '' };
type Values = typeof EMPTY;

/**
 * A stateId wins over a status, as both share one select. For the assignee, null means unassigned
 * and undefined means no condition.
 */
const toValues = ({ query, status, stateId, assigneeId, createdFrom, createdTo }: Filters): Values => ({
  query: query ?? '',
  state: stateId ? `${STATE}${stateId}` : (status ?? ''),
  assignee: assigneeId === null ? UNASSIGNED : (assigneeId ?? ''),
  from: createdFrom ?? '',
  to: createdTo ?? '',
});

/**
 * Blank fields leave no key behind, so an empty form gives {}. "state:abc" becomes { stateId:
 * 'abc' }, "active" becomes { status: 'active' }, and a query of nothing but spaces is dropped.
 */
const toFilters = ({ query, state, assignee, from, to }: Values) => ({
  ...(query.trim() && { query }),
  ...(state && (state.startsWith(STATE) ? { stateId: state.slice(STATE.length) } : { status: state })),
  ...(assignee && { assigneeId: assignee === UNASSIGNED ? null : assignee }),
  ...(from && { createdFrom: from }),
  ...(to && { createdTo: to }),
});

export function MeetingIssueFilters(props: MeetingIssueFiltersProps) {
  const { filters, states, members, projects, projectName, projectsLoading, onProject, onApply } = props;
  const [values, setValues] = useState(() => toValues(filters));
  const [problem, setProblem] = useState<string | null>(null);
  const pending = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A ref rather than state, because handlers set it and call apply within the same event, before
  // any new render.
  const composing = useRef(false);
  useEffect(() => () => clearTimeout(pending.current), []);

  function apply(changes: Partial<Values>, delay = 0) {
    const next = { ...values, ...changes };
    setValues(next);
    // The waiting call holds older filters. Dropping it loses no text, since values already has
    // what was typed and next carries it along.
    clearTimeout(pending.current);
    // Half a Japanese word finds nothing.
    if (composing.current) return;
    const read = meetingIssueFiltersSchema.safeParse(toFilters(next));
    // On a failed check the message appears and onApply is not called, so the list stays with the
    // last filters that passed.
    setProblem(read.success ? null : firstProblem(read.error, '条件を確認してください'));
    if (!read.success) return;
    if (delay > 0) pending.current = setTimeout(() => onApply(read.data), delay);
    else onApply(read.data);
  }

  function chooseProject(name: string) {
    // If this were still true, apply would stop early and the cleared assignee and state would not
    // be handed on.
    composing.current = false;
    // States and people are the project's own.
    apply({ assignee: '', ...(values.state.startsWith(STATE) && { state: '' }) });
    // Runs even when apply found a problem and handed nothing on.
    onProject(name);
  }

  return (
    <form
      aria-label="チケットの絞り込み"
      onSubmit={(event) => event.preventDefault()}
      className="grid grid-cols-2 items-end gap-3 min-[900px]:grid-cols-3 min-[1250px]:grid-cols-6"
    >
      <Field label="プロジェクト">
        <Select value={projectName} disabled={projectsLoading} onChange={(event) => chooseProject(event.target.value)}>
          <option value="">全プロジェクト</option>
          <Options choices={projects} />
        </Select>
      </Field>
      <Field label="キーワード">
        <TextField
          maxLength={200}
          placeholder="チケット番号・タイトル・本文"
          value={values.query}
          onChange={(event) => apply({ query: event.target.value }, TYPING_MS)}
          onCompositionStart={() => {
            composing.current = true;
          }}
          onCompositionEnd={(event) => {
            // Has to precede apply, which would otherwise return before handing on the finished
            // word.
            composing.current = false;
            apply({ query: event.currentTarget.value }, TYPING_MS);
          }}
        />
      </Field>
      <Field label="ステータス">
        <Select value={values.state} onChange={(event) => apply({ state: event.target.value })}>
          <option value="">すべてのステータス</option>
          <option value="active">未完了のみ</option>
          <option value="completed">完了のみ</option>
          <option value="canceled">キャンセルのみ</option>
          {states.length > 0 && (
            <optgroup label="個別のステータス">
              <Options choices={states} prefix={STATE} />
            </optgroup>
          )}
        </Select>
      </Field>
      <Field label="担当者">
        <Select value={values.assignee} onChange={(event) => apply({ assignee: event.target.value })}>
          <option value="">すべての担当者</option>
          <option value={UNASSIGNED}>未アサイン</option>
          <Options choices={members} />
        </Select>
      </Field>
      <Field label="起票日・開始（日本時間）">
        <TextField type="date" value={values.from} onChange={(event) => apply({ from: event.target.value })} />
      </Field>
      <Field label="起票日・終了（日本時間）">
        <TextField type="date" value={values.to} onChange={(event) => apply({ to: event.target.value })} />
      </Field>
      <div className="col-span-full -mt-1 flex min-h-7 items-center justify-between gap-3">
        <p role="alert" className="text-xs text-danger">
          {problem}
        </p>
        <Button
          size="small"
          tone="quiet"
          onClick={() => {
            composing.current = false;
            apply(EMPTY);
          }}
        >
          条件をクリア
        </Button>
      </div>
    </form>
  );
}

const Options = ({ choices, prefix = '' }: { choices: readonly Choice[]; prefix?: string }) =>
  choices.map(({ id, name }) => (
    <option key={id} value={`${prefix}${id}`}>
      {name}
    </option>
  ));
