/*
 * Puts two forms side by side: the team's name and description, and the operating state. The first
 * saves through onSaveTeam, while the second gets the whole result of useTeamProfile, which also
 * decides on the badge in the heading. Each form has its own saving flag, so a save in one doesn't
 * lock the other.
 */
import { Check, Pencil, Rocket } from 'lucide-react';
import { type SubmitEvent, useState } from 'react';
import { TEAM_DESCRIPTION_MAX, TEAM_NAME_MAX, type TeamConfig } from '#shared/accounts/teamConfig';
import { Badge, Button, Field, Notice, TextArea, TextField } from '../kit';
import { ProductionFlagForm } from './ProductionFlagForm';
import { Section } from './Section';
import type { TeamIdentity } from './teamActions';
import type { useTeamProfile } from './teamProfile';
import { useTypedFields } from './typedFields';

interface TeamProfileSectionProps {
  config: TeamConfig;
  /**
   * Resolves to true once the identity is saved, upon which the form settles its texts. After
   * false they remain as typed changes.
   */
  onSaveTeam(identity: TeamIdentity): Promise<boolean>;
  shared: ReturnType<typeof useTeamProfile>;
}

/**
 * While there is no profile, the optional chaining gives undefined and no badge is drawn.
 */
export const TeamProfileSection = ({ config, onSaveTeam, shared }: TeamProfileSectionProps) => (
  <Section
    id="profile"
    icon={Pencil}
    title="チーム情報"
    about="チーム名・説明と、アプリで共有する運用状態"
    aside={
      shared.profile?.inProduction && (
        <Badge tone="danger" icon={<Rocket className="size-3" aria-hidden />}>
          本番運用中
        </Badge>
      )
    }
  >
    <div className="grid items-start gap-4 min-[1100px]:grid-cols-2">
      <TeamIdentityForm config={config} onSave={onSaveTeam} />
      <ProductionFlagForm {...shared} />
    </div>
  </Section>
);

interface TeamIdentityFormProps {
  config: TeamConfig;
  onSave: TeamProfileSectionProps['onSaveTeam'];
}

function TeamIdentityForm({ config, onSave }: TeamIdentityFormProps) {
  // A missing description becomes an empty text, so the field starts from a string in any case.
  const { wanted, isChanged, fieldProps, settle } = useTypedFields({
    name: config.name,
    description: config.description ?? '',
  });
  const [saving, setSaving] = useState(false);
  const isRenaming = isChanged('name');
  // An empty name blocks saving even when just the description was edited. With the name untouched
  // and the description changed this is true; with the name cleared it is false.
  const canSave = wanted('name') !== '' && (isRenaming || isChanged('description'));

  async function save(event: SubmitEvent) {
    event.preventDefault();
    // The button isn't disabled by its disabled prop during a save, so a second submit is also
    // turned away here.
    if (!canSave || saving) return;
    // Both texts are sent even if one changed. They are fixed before the wait, so settle gets what
    // was sent and not what is typed while the request runs.
    const identity = { name: wanted('name'), description: wanted('description') };
    setSaving(true);
    if (await onSave(identity)) settle(identity);
    setSaving(false);
  }

  return (
    <form
      aria-label="チーム名と説明"
      onSubmit={save}
      className="flex flex-col items-start gap-4 rounded-card border border-line p-4"
    >
      <Field label="チーム名" className="w-full">
        <TextField maxLength={TEAM_NAME_MAX} {...fieldProps('name')} />
      </Field>
      <Field label="説明" className="w-full">
        <TextArea
          rows={4}
          maxLength={TEAM_DESCRIPTION_MAX}
          placeholder="このプロジェクトの目的・対象顧客・関係者など"
          {...fieldProps('description')}
        />
      </Field>
      {isRenaming && (
        <Notice>
          名前は表示用です。プロジェクトキー「{config.id}」と課題番号の接頭辞「{config.key}
          」は変わらないので、 自動実装やデプロイの対応はそのままです
        </Notice>
      )}
      <Button
        type="submit"
        busy={saving}
        disabled={!canSave && !saving}
        icon={<Check className="size-3.5" aria-hidden />}
      >
        {isRenaming ? '名前と説明を保存' : '説明を保存'}
      </Button>
    </form>
  );
}
