/*
 * Carries out the changes to a project's states, labels and identity, and reports how they went.
 * Aligning and creating run through one shared sequence: mark as busy, do the work, read the
 * configuration again, refresh the board, release. Saving the identity takes a path of its own,
 * which puts the stored values into the shown configuration before reading again. Without a loaded
 * configuration the actions do nothing, and those that return a boolean answer false.
 */
import { useState } from 'react';
import { quillmark } from '#bridge/page';
import type {
  BatchCreateResult,
  CreateLabelsInput,
  CreateStatesInput,
  UpdateTeamInput,
} from '#shared/accounts/teamConfig';
import { useBoardStore } from '../board';
import { orRefusal } from '../shell';
import {
  type AlignScope,
  alignTeamToStandard,
  describeAlignOutcome,
  evaluateTeam,
  missingIn,
  nextStatePosition,
} from './teamAlignment';
import type { useTeamConfig } from './teamConfig';

/**
 * `position` is left out because `addState` works it out from the states that the project has.
 */
export type NewState = Omit<CreateStatesInput['states'][number], 'position'>;
export type NewLabel = CreateLabelsInput['labels'][number];
export type TeamIdentity = Omit<UpdateTeamInput, 'teamId'>;

/**
 * What people change in a project's set-up. Successes are told to the whole console, failures on the page;
 * after either, the page shows what the ticket server really holds.
 */
export function useTeamActions({ config, reload, adopt }: ReturnType<typeof useTeamConfig>) {
  // Set by `change`, thus during `align`, `addState` and `addLabel`. `saveTeam` leaves it alone.
  const [busy, setBusy] = useState(false);
  const [actionError, setActionError] = useState<string | null>(null);
  // Reads the store at the moment of the call, so the component does not subscribe to the board.
  const tell = (notice: string) => useBoardStore.getState().setNotice(notice);

  /** One thing at a time. The board's columns and labels follow. */
  async function change<Outcome>(work: () => Promise<Outcome>): Promise<Outcome> {
    // `work` has to report failure through its result or `setActionError`. If it rejected, the
    // steps after it would not run, and `busy` would stay set.
    setBusy(true);
    setActionError(null);
    const outcome = await work();
    // Awaited before `busy` is released, so that the controls come back together with the
    // configuration that was read again.
    await reload();
    useBoardStore.getState().refreshAnew();
    setBusy(false);
    return outcome;
  }

  // The request is already under way when it gets here, as callers pass the promise itself;
  // `change` waits for it.
  const createOne = (subject: string, call: Promise<BatchCreateResult>): Promise<boolean> =>
    change(async () => {
      const reply = await orRefusal(call, `${subject}の作成に失敗しました`);
      // A batch can be accepted and still list entries that failed. One entry was sent, so the
      // first failure is the one that matters.
      const failure = reply.ok ? reply.failed[0] : undefined;
      if (!reply.ok) setActionError(reply.error);
      else if (failure) setActionError(`${subject}を作成できませんでした: ${failure.error}`);
      else tell(`${subject}を作成しました`);
      return reply.ok && !failure;
    });

  return {
    busy,
    actionError,
    forgetError: () => setActionError(null),

    async align(scope: AlignScope): Promise<void> {
      if (!config) return;
      await change(async () => {
        const outcome = await alignTeamToStandard(config, missingIn(evaluateTeam(config), scope));
        // One failure is enough to send the whole summary to the page, including the count of what
        // was created.
        const report = outcome.failed.length > 0 ? setActionError : tell;
        report(describeAlignOutcome(outcome));
      });
    },

    async addState({ description, ...state }: NewState): Promise<boolean> {
      if (!config) return false;
      // With states at 0, 1000 and 2500 the new one gets 3500; in a project without states it gets
      // 1000.
      const position = nextStatePosition(config.states);
      // An empty or absent description spreads to nothing, so the field is not sent at all.
      const states = [{ ...state, position, ...(description && { description }) }];
      return createOne(`ステータス「${state.name}」`, quillmark.createTeamStates({ teamId: config.id, states }));
    },

    async addLabel(label: NewLabel): Promise<boolean> {
      if (!config) return false;
      return createOne(`ラベル「${label.name}」`, quillmark.createTeamLabels({ teamId: config.id, labels: [label] }));
    },

    async saveTeam(identity: TeamIdentity): Promise<boolean> {
      if (!config) return false;
      setActionError(null);
      const reply = await orRefusal(
        quillmark.updateTeam({ teamId: config.id, ...identity }),
        'チーム情報の保存に失敗しました',
      );
      if (!reply.ok) {
        setActionError(reply.error);
        return false;
      }
      adopt({ name: reply.name, description: reply.description });
      // `config` is still the one from this render, which `adopt` does not alter, so the
      // comparison is with the name before the save.
      const isRenamed = reply.name !== config.name;
      tell(isRenamed ? `チーム名を「${reply.name}」に変更しました` : 'チーム情報を保存しました');
      await reload();
      return true;
    },
  };
}
