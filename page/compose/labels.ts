import { quillmark } from '#bridge/page';
import type { IssueLabel, TeamLabel } from '#shared/board/board';
import { Failure } from '#shared/lib/failure';

/** Makes a label that a project lacks. A refusal becomes a failure with the text for people. */
export async function createLabel(teamId: string, { name, color }: IssueLabel): Promise<TeamLabel> {
  const reply = await quillmark.createLabel({ teamId, name, color });
  if (!reply.ok) throw new Failure(`「${name}」ラベルを作成できませんでした: ${reply.error}`);
  return reply.label;
}
