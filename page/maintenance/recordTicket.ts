import { quillmark } from '#bridge/page';
import { isSameProject } from '#shared/core/registry';
import { useBoardStore } from '../board';
import { useTicketDrawer } from '../detail';

/** A request or a copy, as far as its ticket goes. */
export interface TicketRecord {
  issueId: string | null;
  issueIdentifier: string | null;
}

/** Shows the ticket of a request or a copy beside the page. `fail` hears why it cannot. */
export function useRecordTicket(teamName: string, fail: (error: string) => void) {
  const { drawer, open } = useTicketDrawer();

  async function openTicketFor({ issueId, issueIdentifier }: TicketRecord) {
    if (issueId === null || issueIdentifier === null) return;
    const { snapshot } = useBoardStore.getState();
    if (!open || !snapshot || !isSameProject(teamName, snapshot.teamId)) {
      fail('チケットのドロワーは、ボードで同じプロジェクトを開いているときに使えます');
      return;
    }
    const isWanted = ({ id }: { id: string }) => id === issueId;
    const ticket = snapshot.issues.find(isWanted) ?? (await search(issueIdentifier)).find(isWanted);
    if (ticket) open(ticket);
    else fail(`チケット ${issueIdentifier} を取得できませんでした`);
  }

  async function search(query: string) {
    const reply = await quillmark.searchIssues({ teamName, query }).catch(() => null);
    return reply?.ok ? reply.issues : [];
  }
  return { drawer, openTicketFor };
}
