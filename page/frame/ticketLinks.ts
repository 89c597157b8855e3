/*
 * Resolves a ticket's identifier, switches project where needed and opens the ticket, all through
 * operations that the caller hands in.
 */
import type { BoardIssue } from '#shared/board/board';
import { isSameProject } from '#shared/core/registry';
import { ticketLinkResolveResultSchema } from '#shared/core/ticketLink';

interface LinkOperations {
  resolve(identifier: string): Promise<unknown>;
  currentTeamName(): string;
  switchTeam(projectKey: string): Promise<void>;
  openIssue(issue: BoardIssue): void;
  notify(text: string): void;
}

/** Opens a ticket from outside the console, in its own project. False when that failed and was said. */
export async function openTicketLink(identifier: string, operations: LinkOperations): Promise<boolean> {
  const { resolve, currentTeamName, switchTeam, openIssue, notify } = operations;
  // Returns false itself, so that a caller can report and leave in one statement.
  const fail = (reason: string) => {
    notify(`課題 ${identifier} を開けませんでした: ${reason}`);
    return false;
  };
  let answer: unknown;
  try {
    answer = await resolve(identifier);
  } catch (error) {
    return fail(error instanceof Error ? error.message : '不明なエラー');
  }
  // The answer is typed unknown, and safeParse gives undefined data for a wrong shape instead of
  // throwing.
  const reply = ticketLinkResolveResultSchema.safeParse(answer).data;
  if (!reply) return fail('応答の形式が不正です');
  if (!reply.ok) return fail(reply.error);
  if (!isSameProject(currentTeamName(), reply.projectKey)) {
    try {
      // Awaited so that the ticket opens only after the switch has succeeded.
      await switchTeam(reply.projectKey);
    } catch {
      notify('プロジェクトの切り替えに失敗しました');
      return false;
    }
  }
  openIssue(reply.issue);
  return true;
}
