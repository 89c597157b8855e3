/*
 * Lays out the fields of a normal ticket, each as a small component that selects what it needs
 * from the shared ticket form and writes back with change, changeBody or toggleLabel. No field
 * keeps a value of its own, so fields affect one another through the form alone: an incident fixes
 * the status and the priority, and skipping the review fixes the human check. Several switches are
 * really labels, found by name with hasLabel. Fields for which the project offers nothing leave
 * themselves out.
 */
import { Bot, ShieldCheck, UserCheck } from 'lucide-react';
import { useDeferredValue } from 'react';
import { creatableStates } from '#shared/board/board';
import {
  FABLE_IMPLEMENTATION_LABEL_NAME,
  HUMAN_VERIFY_LABEL_NAME,
  ISSUE_KIND_LABEL_NAMES,
  pickableIssueLabels,
  SKIP_REVIEW_LABEL_NAME,
} from '#shared/board/labels';
import { BODY_MAX } from '#shared/compose/ticketTest';
import { INCIDENT_ISSUE_PRIORITY } from '#shared/incidents/incidentLabels';
import { Field, Select, Switch } from '../kit';
import { configuredAgentForTeam } from '../shell';
import { AssigneeChoice } from './AssigneeChoice';
import { BodyWithFiles } from './BodyWithFiles';
import { ChoiceChip, ChoiceGroup } from './ChoiceChip';
import { FableSwitch } from './FableSwitch';
import { useTicketForm } from './formContext';
import { IncidentSwitch } from './IncidentSwitch';
import { PriorityChoice } from './PriorityChoice';
import { ProjectField, TitleField } from './TicketFields';
import { hasLabel, projectNameOf, targetState, toggled } from './ticketRules';

/**
 * The first row gives the project and the status equal widths and the reporter only what it needs.
 * The components decide for themselves whether they appear, so no conditions are needed here.
 */
export function NormalTicketFields() {
  return (
    <>
      <div className="grid grid-cols-[1fr_1fr_auto] items-start gap-4">
        <ProjectField />
        <StateField />
        <Reporter />
      </div>
      <TitleField label="タイトル(必須)" placeholder="例: 検索結果の並び順がおかしい" />
      <ParentField />
      <Body />
      <IncidentSwitch />
      <Assignee />
      <Agent />
      <SkipReviewSwitch />
      <HumanVerification />
      <Labels />
      <Kind />
      <Priority />
    </>
  );
}

/**
 * Shows the state that targetState works out, not the raw stateId of the form, so the field agrees
 * with the destination in the header. An incident locks it, since its ticket starts from a queue
 * of its own.
 */
function StateField() {
  const { states, stateId, isIncident, loading, change } = useTicketForm((form) => ({
    states: form.options.states,
    isIncident: form.incidentSeverity !== null,
    stateId: targetState(form)?.id ?? '',
    loading: form.optionsLoading,
    change: form.change,
  }));
  return (
    <Field label="ステータス">
      <Select
        value={stateId}
        disabled={loading || isIncident}
        title={isIncident ? '障害対応は専用キューから開始します' : undefined}
        onChange={(event) => change({ stateId: event.target.value })}
      >
        {creatableStates(states).map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
    </Field>
  );
}

/**
 * For reading only: the name comes from the profile and cannot be changed in this form.
 */
function Reporter() {
  const reporter = useTicketForm((form) => form.reporter);
  return (
    <div title="プロフィールで設定した名前です" className="flex max-w-36 flex-col gap-1.5">
      <span className="text-xs font-semibold text-mute">起票者・作成者</span>
      <span className="truncate text-sm leading-8">{reporter}</span>
    </div>
  );
}

/**
 * A select can only hold strings, so "no parent" is null in the form and an empty string here; the
 * change handler turns the empty string back into null.
 */
function ParentField() {
  const { issues, parentId, loading, change } = useTicketForm((form) => ({
    issues: form.options.issues,
    parentId: form.parentId ?? '',
    loading: form.optionsLoading,
    change: form.change,
  }));
  // A board may have thousands of tickets: the dialog opens first.
  const offered = useDeferredValue(
    issues,
    issues.filter(({ id }) => id === parentId),
  );
  // On the first render the list holds at most the parent already chosen, which gives the select
  // an option that matches its value. The remaining tickets follow in a deferred render.
  return (
    <Field label="親課題">
      <Select
        value={parentId}
        disabled={loading}
        onChange={(event) => change({ parentId: event.target.value || null })}
      >
        <option value="">親課題なし</option>
        {offered.map(({ id, identifier, title }) => (
          <option key={id} value={id}>
            {identifier} {title}
          </option>
        ))}
      </Select>
    </Field>
  );
}

/**
 * Text is changed through changeBody and not through the general change that most other fields
 * use.
 */
function Body() {
  const { body, files, changeBody } = useTicketForm(({ body, files, changeBody }) => ({ body, files, changeBody }));
  return (
    <BodyWithFiles
      label="内容(Markdown可)"
      value={body}
      maxLength={BODY_MAX}
      changeText={changeBody}
      files={files}
      rows={8}
      grow
      placeholder="再現手順や期待する動作を書いてください"
      message="スクリーンショットはコピー&ペーストでも添付できます"
    />
  );
}

function Assignee() {
  const { members, assigneeId, change } = useTicketForm(({ options, assigneeId, change }) => ({
    members: options.members,
    assigneeId,
    change,
  }));
  // Also true for an empty list, so the field is missing until members are there. With two agents
  // and one person it appears, because one member is not an agent.
  if (members.every((member) => member.isAgent)) return null;
  return <AssigneeChoice members={members} assigneeId={assigneeId} onChange={(id) => change({ assigneeId: id })} />;
}

/**
 * Two separate things are set here: agentEnabled is a field of the form, while the Fable choice is
 * a label switched by name. The Fable switch therefore stays even where the project has no agent
 * and a sentence takes the place of the first switch.
 */
function Agent() {
  const { agent, project, agentEnabled, fable, isIncident, toggleFable, change } = useTicketForm((form) => ({
    agent: configuredAgentForTeam(form.options.teamName, form.options.members),
    project: projectNameOf(form),
    agentEnabled: form.agentEnabled,
    fable: hasLabel(form, FABLE_IMPLEMENTATION_LABEL_NAME),
    isIncident: form.incidentSeverity !== null,
    toggleFable: form.toggleLabel,
    change: form.change,
  }));
  return (
    <ChoiceGroup label="実装エージェント" icon={<Bot aria-hidden className="size-3.5" />}>
      {agent ? (
        <Switch
          aria-label={`${agent.name}を使用`}
          checked={agentEnabled}
          onChange={(on) => change({ agentEnabled: on })}
          hint={`${project}専用・クリックでオン／オフ`}
          className="w-full"
        >
          <span className="font-semibold">{agent.name}</span>
        </Switch>
      ) : (
        <p className="text-sm text-mute">{project}では利用する実装エージェントがありません</p>
      )}
      <FableSwitch on={fable} incident={isIncident} onChange={() => toggleFable(FABLE_IMPLEMENTATION_LABEL_NAME)} />
    </ChoiceGroup>
  );
}

/**
 * Switches a label and nothing else. HumanVerification reads the same label and locks its own
 * switch while this one is on.
 */
function SkipReviewSwitch() {
  const { on, toggle } = useTicketForm((form) => ({
    on: hasLabel(form, SKIP_REVIEW_LABEL_NAME),
    toggle: form.toggleLabel,
  }));
  return (
    <ChoiceGroup label="レビュー" icon={<ShieldCheck aria-hidden className="size-3.5" />}>
      <Switch
        aria-label="レビューなしでマージ"
        checked={on}
        onChange={() => toggle(SKIP_REVIEW_LABEL_NAME)}
        hint={
          on
            ? 'レビューを省く代わりに、マージ後は必ず「人間検証あり」で止まります。人間が動作を確認してから完了にしてください'
            : 'レビューが長引いて止まるのを避けたい小さな修正向けです。ONにすると「人間検証あり」も自動でONになります'
        }
      >
        AIレビューを待たずに、型チェックとlintが通ればマージする
      </Switch>
    </ChoiceGroup>
  );
}

/** Shown where the project has the label. Without a review a person always checks, and the switch is fixed. */
function HumanVerification() {
  // The switch reads as on when its own label is chosen or when the review is skipped. Forcing
  // only affects what is shown and locks the switch; this component writes no label for it.
  const { exists, chosen, forced, toggle } = useTicketForm((form) => ({
    exists: form.options.labels.some(({ name }) => name === HUMAN_VERIFY_LABEL_NAME),
    chosen: hasLabel(form, HUMAN_VERIFY_LABEL_NAME),
    forced: hasLabel(form, SKIP_REVIEW_LABEL_NAME),
    toggle: form.toggleLabel,
  }));
  if (!exists) return null;
  return (
    <ChoiceGroup label="人間検証" icon={<UserCheck aria-hidden className="size-3.5" />}>
      <Switch
        aria-label="人間検証あり"
        checked={chosen || forced}
        disabled={forced}
        onChange={() => toggle(HUMAN_VERIFY_LABEL_NAME)}
      >
        <span title={forced ? '「レビューなしでマージ」がONの間は外せません' : undefined}>
          {forced
            ? '「レビューなしでマージ」のため、マージ後は必ず「人間検証あり」で人間の検証を待つ'
            : '自動の検証が通っても完了にせず、「人間検証あり」で人間の検証を待つ'}
        </span>
      </Switch>
    </ChoiceGroup>
  );
}

/**
 * Any number of these labels can be chosen: a click adds the id to labelIds or takes it out. Which
 * labels are offered is decided by pickableIssueLabels.
 */
function Labels() {
  const { labels, labelIds, change } = useTicketForm(({ options, labelIds, change }) => ({
    labels: options.labels,
    labelIds,
    change,
  }));
  const offered = pickableIssueLabels(labels);
  if (offered.length === 0) return null;
  return (
    <ChoiceGroup label="ラベル">
      {offered.map(({ id, name, color }) => (
        <ChoiceChip
          key={id}
          color={color}
          chosen={labelIds.includes(id)}
          onClick={() => change({ labelIds: toggled(labelIds, id) })}
        >
          {name}
        </ChoiceChip>
      ))}
    </ChoiceGroup>
  );
}

/**
 * At most one kind is chosen, held in kindLabelId apart from the other labels. A click on another
 * chip replaces it, and a click on the chosen chip sets it back to null.
 */
function Kind() {
  const { labels, kindLabelId, change } = useTicketForm(({ options, kindLabelId, change }) => ({
    labels: options.labels,
    kindLabelId,
    change,
  }));
  // Keeps the order of the fixed names, not that of the project's labels. A name without a label
  // yields an empty array, which flatMap drops: if two of three names exist, two chips appear.
  const kinds = ISSUE_KIND_LABEL_NAMES.flatMap((name) => labels.find((label) => label.name === name) ?? []);
  if (kinds.length === 0) return null;
  return (
    <ChoiceGroup label="種別">
      {kinds.map(({ id, name, color }) => (
        <ChoiceChip
          key={id}
          color={color}
          chosen={id === kindLabelId}
          onClick={() => change({ kindLabelId: id === kindLabelId ? null : id })}
        >
          {name}
        </ChoiceChip>
      ))}
    </ChoiceGroup>
  );
}

/**
 * During an incident the fixed incident priority is shown and locked. The form's own priority is
 * not overwritten here, so it shows again once the incident is switched off.
 */
function Priority() {
  const { priority, isIncident, change } = useTicketForm(({ priority, incidentSeverity, change }) => ({
    priority,
    isIncident: incidentSeverity !== null,
    change,
  }));
  return (
    <PriorityChoice
      priority={isIncident ? INCIDENT_ISSUE_PRIORITY : priority}
      disabled={isIncident}
      onChange={(value) => change({ priority: value })}
    />
  );
}
