import { useEffect, useRef } from 'react';
import { Field, Select, TextField } from '../kit';
import { useTicketForm } from './formContext';
import { projectNameOf } from './ticketRules';

/** The fields that an ordinary ticket and a ticket test have in common. */

export function ProjectField() {
  const { teams, project, teamId, loading, error, changeTeam } = useTicketForm((form) => ({
    teams: form.teams,
    project: projectNameOf(form),
    teamId: form.options.teamId,
    loading: form.optionsLoading,
    error: form.optionsError,
    changeTeam: form.changeTeam,
  }));
  const isListed = teams.some(({ id }) => id === teamId);
  return (
    <Field label="プロジェクト" error={error}>
      <Select
        value={teamId}
        disabled={loading || teams.length === 0}
        onChange={(event) => changeTeam(event.target.value)}
      >
        {!isListed && <option value={teamId}>{project}</option>}
        {teams.map(({ id, name }) => (
          <option key={id} value={id}>
            {name.trim() || id}
          </option>
        ))}
      </Select>
    </Field>
  );
}

/** Takes the focus whenever the writing begins: in a form that was just built, and after a draft was thrown away. */
export function TitleField({ label, placeholder }: { label: string; placeholder: string }) {
  const { title, restored, change } = useTicketForm(({ title, restored, change }) => ({ title, restored, change }));
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), [restored]);
  return (
    <Field label={label}>
      <TextField
        ref={field}
        value={title}
        maxLength={200}
        placeholder={placeholder}
        onChange={(event) => change({ title: event.target.value })}
        className="text-base! font-semibold placeholder:font-normal"
      />
    </Field>
  );
}
