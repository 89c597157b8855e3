/*
 * Draws the form for editing an existing ticket, split into one component per field. They share a
 * single edit store: each reads its own part through `useEdit` and writes back with
 * `edit.setState`, so typing in one field needn't draw the others again. `ticket` supplies what
 * the edit is compared with or chosen from, such as states, members and labels. Nothing is saved
 * here; the changes stay in the store.
 */
import { Bot } from 'lucide-react';
import { useEffect, useMemo, useRef } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { visibleStates } from '#shared/board/board';
import { TRIGGER_LABEL_NAMES } from '#shared/board/labels';
import { Field, Notice, Select, Switch, TextField } from '../kit';
import { AssigneeChoice } from './AssigneeChoice';
import { BodyWithFiles } from './BodyWithFiles';
import { ChoiceChip, ChoiceGroup } from './ChoiceChip';
import { FableSwitch } from './FableSwitch';
import { agentOf, type EditableTicket, hasForeignDelegate, ordinaryLabels } from './issueEditRules';
import { PriorityChoice } from './PriorityChoice';
import { toggled } from './ticketRules';
import type { IssueEdit, IssueEditStore } from './unfinishedEdits';

/**
 * A soft limit: a longer description stays in the field with an error. The title differs, as its
 * `maxLength` stops the typing at 200.
 */
const DESCRIPTION_MAX = 20_000;

/**
 * `edit` holds the values being changed, while `ticket` is the ticket as it stands with its
 * surroundings.
 */
interface EditProps {
  edit: IssueEditStore;
  ticket: EditableTicket;
}

/** What a field shows of the edit. It is drawn again only when that changes. */
export const useEdit = <Shown,>(edit: IssueEditStore, select: (edit: IssueEdit) => Shown): Shown =>
  useStore(edit, useShallow(select));

interface IssueEditFieldsProps extends EditProps {
  /** Told when somebody asks for the stronger model. */
  onFable(): void;
}

/**
 * Passes the store on without subscribing to it, so a change in the edit doesn't draw the whole
 * form again.
 */
export function IssueEditFields({ edit, ticket, onFable }: IssueEditFieldsProps) {
  return (
    <>
      <Title edit={edit} />
      <Description edit={edit} />
      <State edit={edit} ticket={ticket} />
      <Priority edit={edit} />
      <Parent edit={edit} ticket={ticket} />
      <Labels edit={edit} ticket={ticket} />
      <Assignee edit={edit} ticket={ticket} />
      <Agent edit={edit} ticket={ticket} onFable={onFable} />
    </>
  );
}

function Title({ edit }: Pick<EditProps, 'edit'>) {
  const title = useEdit(edit, (state) => state.title);
  const field = useRef<HTMLInputElement>(null);
  // The empty list of dependencies gives the title the focus once, when the form appears, and not
  // after later changes.
  useEffect(() => field.current?.focus(), []);
  return (
    <Field label="タイトル">
      <TextField
        ref={field}
        value={title}
        maxLength={200}
        onChange={(event) => edit.setState({ title: event.target.value })}
        className="text-base! font-semibold"
      />
    </Field>
  );
}

function Description({ edit }: Pick<EditProps, 'edit'>) {
  // The selector builds a new object at each call. The shallow comparison in `useEdit` looks at
  // its members, without which each result would count as a change.
  const { description, files } = useEdit(edit, (state) => ({ description: state.description, files: state.files }));
  // Upload errors live in a store that belongs to the files, so they need a subscription of their
  // own. Null shows the usual hint in the muted tone.
  const uploadError = useStore(files.store, (state) => state.uploadError);
  return (
    <BodyWithFiles
      label="説明(Markdown可)"
      value={description}
      maxLength={DESCRIPTION_MAX}
      changeText={(change) => edit.setState((state) => ({ description: change(state.description) }))}
      files={files}
      rows={10}
      placeholder="画像はペーストでも添付できます"
      message={uploadError ?? '添付は説明の末尾にMarkdownで挿入されます'}
      messageTone={uploadError === null ? 'muted' : 'error'}
    />
  );
}

/** Also offers the state that the ticket is in, if it is one that the board does not show. */
function State({ edit, ticket: { issue, states } }: EditProps) {
  const stateId = useEdit(edit, (state) => state.stateId);
  const visible = visibleStates(states);
  // Compares with the state of the saved ticket and not the edited one, so the extra chip stays
  // after another is chosen and the user can go back. With A and B visible and the ticket in C,
  // the chips are C, A, B.
  const hidden = visible.some(({ id }) => id === issue.stateId) ? [] : states.filter(({ id }) => id === issue.stateId);
  return (
    <ChoiceGroup label="ステータス">
      {[...hidden, ...visible].map(({ id, name, color }) => (
        <ChoiceChip key={id} color={color} chosen={id === stateId} onClick={() => edit.setState({ stateId: id })}>
          {name}
        </ChoiceChip>
      ))}
    </ChoiceGroup>
  );
}

function Priority({ edit }: Pick<EditProps, 'edit'>) {
  const priority = useEdit(edit, (state) => state.priority);
  return <PriorityChoice priority={priority} onChange={(value) => edit.setState({ priority: value })} />;
}

function Parent({ edit, ticket: { issue, issues } }: EditProps) {
  const parentId = useEdit(edit, (state) => state.parentId);
  // A ticket can't be its own parent, so it is left out.
  const candidates = useMemo(() => issues.filter(({ id }) => id !== issue.id), [issues, issue.id]);
  // Kept between draws because the list may be long: choosing another parent changes only the
  // value of the select, not these options.
  const options = useMemo(
    () =>
      candidates.map(({ id, identifier, title }) => (
        <option key={id} value={id}>
          {identifier} {title}
        </option>
      )),
    [candidates],
  );
  // The parent may be absent from the loaded issues, and then the select would have no option for
  // its value. An extra one, named from the ticket, fills the gap. `every` is true for an empty
  // list, so this also works without candidates.
  const isUnlisted = parentId !== null && candidates.every(({ id }) => id !== parentId);
  // An empty string stands for no parent in the select, and `|| null` turns it back before it
  // reaches the store.
  return (
    <Field label="親課題">
      <Select value={parentId ?? ''} onChange={(event) => edit.setState({ parentId: event.target.value || null })}>
        <option value="">親課題なし</option>
        {isUnlisted && (
          <option value={parentId}>
            {issue.parentIdentifier ?? '現在の親課題'} {issue.parentTitle}
          </option>
        )}
        {options}
      </Select>
    </Field>
  );
}

function Labels({ edit, ticket: { teamLabels } }: EditProps) {
  const labelIds = useEdit(edit, (state) => state.labelIds);
  // Only these labels get a chip, and without any the whole group is left out.
  const offered = ordinaryLabels(teamLabels);
  if (offered.length === 0) return null;
  return (
    <ChoiceGroup label="ラベル">
      {offered.map(({ id, name, color }) => {
        // Such a label sets off a merge and deployment, so it gets a warning as its tooltip and a
        // mark before its name.
        const isTrigger = TRIGGER_LABEL_NAMES.has(name);
        return (
          <ChoiceChip
            key={id}
            color={color}
            chosen={labelIds.includes(id)}
            title={isTrigger ? '付けるとマージ・デプロイが実行されます' : undefined}
            onClick={() => edit.setState({ labelIds: toggled(labelIds, id) })}
          >
            {isTrigger && '⚡ '}
            {name}
          </ChoiceChip>
        );
      })}
    </ChoiceGroup>
  );
}

function Assignee({ edit, ticket: { members } }: EditProps) {
  const assigneeId = useEdit(edit, (state) => state.assigneeId);
  return (
    <AssigneeChoice members={members} assigneeId={assigneeId} onChange={(id) => edit.setState({ assigneeId: id })} />
  );
}

function Agent({ edit, ticket, onFable }: IssueEditFieldsProps) {
  const { enabled, fable } = useEdit(edit, (state) => ({ enabled: state.agentEnabled, fable: state.fableEnabled }));
  // Without an agent for the team a sentence replaces the switch, and `agentEnabled` in the edit
  // is left as it is.
  const agent = agentOf(ticket);
  return (
    <ChoiceGroup label="実装エージェント" icon={<Bot aria-hidden className="size-3.5" />}>
      {agent ? (
        <Switch
          aria-label={`${agent.name}を使用`}
          checked={enabled}
          onChange={(on) => edit.setState({ agentEnabled: on })}
          className="w-full"
        >
          <span className="font-semibold">{agent.name}</span>
        </Switch>
      ) : (
        <p className="text-sm text-mute">{ticket.teamName}では利用する実装エージェントがありません</p>
      )}
      {hasForeignDelegate(ticket) && (
        <Notice tone="danger" className="w-full">
          別プロジェクトのエージェントが設定されています。保存すると安全のため解除されます
        </Notice>
      )}
      <FableSwitch
        on={fable}
        onChange={(on) => {
          edit.setState({ fableEnabled: on });
          // Called only when switching on, and after the store has changed, so a callback that
          // reads the edit already finds `fableEnabled` true.
          if (on) onFable();
        }}
      />
    </ChoiceGroup>
  );
}
