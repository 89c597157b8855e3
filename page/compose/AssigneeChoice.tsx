/*
 * Offers a team's people as chips, with one more for nobody. The selection belongs to the caller:
 * the chosen id comes in and a click reports the next one, which is null when the chosen person is
 * clicked again.
 */
import type { TeamMember } from '#shared/board/board';
import { UserAvatar } from '../shell';
import { ChoiceChip, ChoiceGroup } from './ChoiceChip';

interface AssigneeChoiceProps {
  /** Agents among them are not offered. */
  members: readonly TeamMember[];
  assigneeId: string | null;
  onChange(assigneeId: string | null): void;
}

/**
 * An id that matches no offered member leaves all chips unpressed, as the first one needs null.
 */
export function AssigneeChoice({ members, assigneeId, onChange }: AssigneeChoiceProps) {
  return (
    <ChoiceGroup label="担当者">
      <ChoiceChip chosen={assigneeId === null} onClick={() => onChange(null)}>
        なし
      </ChoiceChip>
      {members
        .filter((member) => !member.isAgent)
        .map(({ id, name, displayName, avatarUrl }) => (
          <ChoiceChip
            key={id}
            title={name}
            chosen={id === assigneeId}
            onClick={() => onChange(id === assigneeId ? null : id)}
            icon={<UserAvatar name={displayName} memberId={id} src={avatarUrl} size={18} className="-ml-1" />}
          >
            {displayName}
          </ChoiceChip>
        ))}
    </ChoiceGroup>
  );
}
