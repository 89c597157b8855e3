import { quillmark } from '#bridge/page';
import {
  type BoardIssue,
  defaultCreateState,
  type IssueFormOptions,
  type IssueLabel,
  type TeamInfo,
} from '#shared/board/board';
import { managementErrorText } from '../shell';

/** Marks a ticket that was copied from another project. */
const MIRROR_ISSUE_LABEL: IssueLabel = { name: 'ミラー課題', color: '#0ea5e9' };

/** The line that names a ticket's reporter. The copy gets one of its own. */
const REPORTER_HEADER_PATTERN = /^>\s*起票者:.*(?:\r?\n)*/u;

function buildCopiedIssueBody(source: { identifier: string; url: string; description: string | null }): string {
  const text = (source.description ?? '').replace(REPORTER_HEADER_PATTERN, '').trim();
  const origin = `コピー元: ${source.identifier} (${source.url})`;
  return text ? `${origin}\n\n${text}` : origin;
}

/** What people are told afterwards. A text that is absent leaves the one on the screen. */
interface Outcome {
  notice?: string;
  actionError?: string;
}

/** Files copies of the tickets in another project, one after another, and tells what came of it. */
export async function copyIssues(
  issues: readonly BoardIssue[],
  team: TeamInfo,
  reporterName: string,
): Promise<Outcome> {
  const unreadable = 'コピー先の情報を取得できませんでした';
  const reply = await quillmark.fetchIssueFormOptions(team.id).catch(() => null);
  if (!reply?.ok) return { actionError: reply ? `${unreadable}: ${reply.error}` : unreadable };
  const { options } = reply;
  const state = defaultCreateState(options.states);
  if (!state) return { actionError: `${team.name} に起票できるステータスがありません` };

  const mirror = await findOrCreateMirrorLabel(options);
  const created: string[] = [];
  const failures: string[] = [];
  for (const issue of issues) {
    try {
      const target = { teamId: options.teamId, stateId: state.id, reporterName };
      created.push(await copyIssue(issue, target, (names) => labelIds(options, mirror.id, names)));
    } catch (error) {
      failures.push(managementErrorText(error, '') || 'コピーに失敗しました');
    }
  }
  return {
    ...(created.length > 0 && { notice: copiedText(team.name, created, failures.length) }),
    ...(mirror.problem && {
      actionError: `「${MIRROR_ISSUE_LABEL.name}」ラベルを作成できなかったため、ラベルなしでコピーしました: ${mirror.problem}`,
    }),
    ...(failures.length > 0 && { actionError: `${failures.length} 件のコピーに失敗しました: ${failures[0]}` }),
  };
}

const copiedText = (teamName: string, created: readonly string[], failed: number) =>
  `${created.length} 件を ${teamName} へコピーしました(${failed > 0 ? `${failed} 件は失敗` : created.join(', ')})`;

async function findOrCreateMirrorLabel(options: IssueFormOptions): Promise<{ id?: string; problem?: string }> {
  const known = options.labels.find(({ name }) => name === MIRROR_ISSUE_LABEL.name);
  if (known) return { id: known.id };
  try {
    const reply = await quillmark.createLabel({ teamId: options.teamId, ...MIRROR_ISSUE_LABEL });
    return reply.ok ? { id: reply.label.id } : { problem: reply.error };
  } catch (error) {
    return { problem: managementErrorText(error, '') || 'ラベルを作成できませんでした' };
  }
}

/** The other project's labels of these names, after the one that marks a copy. */
function labelIds(options: IssueFormOptions, mirrorId: string | undefined, names: readonly string[]): string[] {
  const idByName = new Map(options.labels.map(({ id, name }) => [name, id]));
  const ids = names.map((name) => idByName.get(name));
  return [...new Set([mirrorId, ...ids])].filter((id) => id !== undefined);
}

/** Gives the copy's identifier. A ticket whose text can't be read is not copied: the copy would lack it. */
async function copyIssue(
  issue: BoardIssue,
  target: { teamId: string; stateId: string; reporterName: string },
  labelIdsOf: (names: readonly string[]) => string[],
): Promise<string> {
  const source = await quillmark.fetchIssueDetail(issue.id);
  if (!source.ok) throw new Error(source.error);
  const { description, labels } = source.detail;
  const reply = await quillmark.createIssue({
    ...target,
    title: issue.title,
    body: buildCopiedIssueBody({ ...issue, description }),
    labelIds: labelIdsOf(labels.map(({ name }) => name)),
    priority: issue.priority,
    assigneeId: null,
    parentId: null,
    delegateId: null,
  });
  if (!reply.ok) throw new Error(reply.error);
  return reply.identifier;
}
