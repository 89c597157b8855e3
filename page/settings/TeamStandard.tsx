/*
 * Draws a project's states and labels beside the standard: what is there, what is missing and what
 * the project has on top. Both sections receive a finished diff and share the same buttons, the
 * same open-or-closed handling of the add form and the same look for extras. Missing standard
 * entries are requested through onCreateMissing, while a single new entry goes from the form
 * through useAdding to onAdd. The sole state kept here is whether each form is open.
 */
import { Check, Columns3, Plus, Tags } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { STANDARD_STATE_DESCRIPTIONS, TYPE_LABELS } from '#shared/accounts/standardWorkflow';
import { ownEntry } from '#shared/lib/lookup';
import { Badge, Button, Chip } from '../kit';
import { AddLabelForm, AddStateForm } from './AddEntryForm';
import { Section } from './Section';
import type { NewLabel, NewState } from './teamActions';
import type { LabelsDiff, StatesDiff } from './teamAlignment';

/** Where a project's states and labels stand beside those that every project should have. */

interface StandardSectionProps<Diff, Entry> {
  /**
   * Computed by the caller. The sections read it and do not change it, so new entries appear once
   * the caller passes a new diff.
   */
  diff: Diff;
  /**
   * Disables both buttons of the section and is handed on to the open form.
   */
  busy: boolean;
  /** Asks whether to create what is missing. */
  onCreateMissing(): void;
  /** True when it was created. */
  onAdd(entry: Entry): Promise<boolean>;
}

/**
 * With diff and onAdd taken out, the remaining props are `busy` and `onCreateMissing`, which is
 * what StandardActions still needs. The block of extras is left out when the project has none.
 */
export function TeamStatesSection({ diff, onAdd, ...props }: StandardSectionProps<StatesDiff, NewState>) {
  const adding = useAdding(onAdd);
  return (
    <Section
      id="states"
      icon={Columns3}
      title="ステータス"
      about="ボードの列。実行基盤がこの名前でチケットを動かすため、名前は標準と一致させる"
      aside={<StandardActions kind="ステータス" missing={diff.missing.length} adding={adding} {...props} />}
    >
      {adding.isOpen && (
        <AddStateForm
          existingNames={diff.all.map(({ name }) => name)}
          busy={props.busy}
          onSubmit={adding.submit}
          onCancel={adding.toggle}
        />
      )}
      <ol className="flex flex-col gap-1">
        {diff.rows.map((row) => (
          <StateRow key={row.standard.name} {...row} />
        ))}
      </ol>
      {diff.extra.length > 0 && (
        <Extras
          title={`このチーム固有のステータス(${diff.extra.length})`}
          note="実行基盤は使いません。所属チケットが無ければアーカイブしてください"
        >
          {diff.extra.map((state) => (
            <ColorTag key={state.id} {...state} />
          ))}
        </Extras>
      )}
    </Section>
  );
}

/**
 * `state` is empty when the project lacks this standard entry, and the row then gets a dashed
 * frame and a badge. The number in front is the order plus one, rounded to one decimal: order 2
 * shows 3 and order 2.5 shows 3.5. Number() removes the ".0" that toFixed leaves on whole values.
 */
function StateRow({ standard, state }: StatesDiff['rows'][number]) {
  // An existing state shows its own name, colour and type, even where they differ from the
  // standard; a missing one borrows them from the standard. A type without an entry in TYPE_LABELS
  // is shown as it is.
  const { name, color, type } = state ?? standard;
  return (
    <li
      className={
        state
          ? 'flex min-h-8 items-center gap-3 rounded-lg px-2'
          : 'flex min-h-8 items-center gap-3 rounded-lg border border-dashed border-warning/60 bg-warning/5 px-2'
      }
    >
      <span className="w-7 shrink-0 text-right font-mono text-xs text-mute tabular-nums">
        {Number((standard.order + 1).toFixed(1))}
      </span>
      <span className="flex w-40 shrink-0">
        <ColorTag name={name} color={color} ghost={!state} />
      </span>
      <span className="w-18 shrink-0 text-xs text-mute">{ownEntry(TYPE_LABELS, type) ?? type}</span>
      {state ? (
        <span className="min-w-0 flex-1 truncate text-xs text-mute">{STANDARD_STATE_DESCRIPTIONS[standard.name]}</span>
      ) : (
        <Badge tone="warning" className="ml-auto">
          未作成
        </Badge>
      )}
    </li>
  );
}

/**
 * Differs from the states in two ways: the labels come in groups, and the block of extras stays in
 * place with a short text when there are none.
 */
export function TeamLabelsSection({ diff, onAdd, ...props }: StandardSectionProps<LabelsDiff, NewLabel>) {
  const adding = useAdding(onAdd);
  return (
    <Section
      id="labels"
      icon={Tags}
      title="ラベル"
      about="起票・要対応・環境反映トリガーなど、アプリと実行基盤が意味を持って扱うラベル"
      aside={<StandardActions kind="ラベル" missing={diff.missing.length} adding={adding} {...props} />}
    >
      {adding.isOpen && (
        <AddLabelForm
          existingNames={diff.all.map(({ name }) => name)}
          busy={props.busy}
          onSubmit={adding.submit}
          onCancel={adding.toggle}
        />
      )}
      <ul className="grid gap-3 min-[1100px]:grid-cols-2">
        {diff.groups.map((group) => (
          <LabelGroup key={group.id} group={group} />
        ))}
      </ul>
      <Extras
        title={`このチーム固有のラベル(${diff.extra.length})`}
        note="標準には無いラベル。アプリは種別として扱いません"
      >
        {diff.extra.length > 0 ? diff.extra.map((label) => <ColorTag key={label.id} {...label} />) : 'ありません'}
      </Extras>
    </Section>
  );
}

/**
 * The total is present plus missing, so 3 present and 2 missing read 3/5 with a badge for 2.
 * Present labels are keyed by id, and missing ones, drawn as ghosts, by name.
 */
const LabelGroup = ({ group }: { group: LabelsDiff['groups'][number] }) => (
  <li className="rounded-card border border-line p-3">
    <h3 className="flex items-center gap-2 text-sm">
      {group.title}
      <span className="font-mono text-xs font-normal text-mute tabular-nums">
        {group.present.length}/{group.present.length + group.missing.length}
      </span>
      {group.missing.length > 0 && <Badge tone="warning">{group.missing.length}件不足</Badge>}
    </h3>
    <p className="text-xs text-mute">{group.description}</p>
    <p className="mt-2 flex flex-wrap gap-1.5">
      {group.present.map((label) => (
        <ColorTag key={label.id} {...label} />
      ))}
      {group.missing.map((label) => (
        <ColorTag key={label.name} {...label} ghost />
      ))}
    </p>
  </li>
);

/** The form for one more entry: it stays open, with all that was typed, until the entry exists. */
function useAdding<Entry>(onAdd: (entry: Entry) => Promise<boolean>) {
  // Each section calls the hook for itself, so opening one form leaves the other alone.
  const [isOpen, setOpen] = useState(false);
  return {
    isOpen,
    // Serves the add button as well as the form's cancel, which can only be pressed while the form
    // is open and therefore closes it.
    toggle: () => setOpen(!isOpen),
    submit: async (entry: Entry) => {
      // A rejected promise skips the closing as well and passes on to whoever called submit.
      if (await onAdd(entry)) setOpen(false);
    },
  };
}

interface StandardActionsProps {
  kind: string;
  /**
   * Zero swaps the warning and its create button for the badge of a met standard.
   */
  missing: number;
  /**
   * The part of useAdding's result that the button needs; submit goes to the form instead.
   */
  adding: { isOpen: boolean; toggle(): void };
  busy: boolean;
  onCreateMissing(): void;
}

/**
 * The button for adding an entry stays even when nothing is missing, since a project may have
 * entries beyond the standard. Its aria-expanded tells screen readers whether the form is open.
 */
const StandardActions = ({ kind, missing, adding, busy, onCreateMissing }: StandardActionsProps) => (
  <>
    {missing === 0 ? (
      <Badge tone="success" icon={<Check className="size-3" aria-hidden />}>
        標準どおり
      </Badge>
    ) : (
      <>
        <Badge tone="warning">{missing}件不足</Badge>
        <Button size="small" disabled={busy} onClick={onCreateMissing} icon={<Plus className="size-3.5" aria-hidden />}>
          不足分を作成
        </Button>
      </>
    )}
    <Button
      size="small"
      disabled={busy}
      aria-expanded={adding.isOpen}
      onClick={adding.toggle}
      icon={<Plus className="size-3.5" aria-hidden />}
    >
      {kind}を追加
    </Button>
  </>
);

/**
 * The children may be tags or plain text, so the wrapper carries the text style for both.
 */
const Extras = ({ title, note, children }: { title: string; note: string; children: ReactNode }) => (
  <div className="mt-4 border-t border-line pt-3">
    <h3 className="text-sm">{title}</h3>
    <p className="text-xs text-mute">{note}</p>
    <div className="mt-2 flex flex-wrap gap-1.5 text-xs text-mute">{children}</div>
  </div>
);

/** A ghost stands for what the project lacks. */
const ColorTag = ({ name, color, ghost }: { name: string; color: string; ghost?: boolean }) => (
  <Chip color={color} className={ghost ? 'border-dashed text-mute! *:first:opacity-50' : undefined}>
    {name}
  </Chip>
);
