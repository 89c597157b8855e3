import { useEffect, useEffectEvent, useState } from 'react';
import type { BoardSnapshot } from '#shared/board/board';
import type { IncidentStartResult } from '#shared/incidents/lane';
import { useBoardStore } from '../board';
import { Button, Drawer } from '../kit';
import { useDocking } from './docking';
import { TicketFormContext, useTicketForm } from './formContext';
import { NewIssueHeader } from './NewIssueHeader';
import { NormalTicketFields } from './NormalTicketFields';
import { TestTicketFields } from './TestTicketFields';
import { openTicketForm } from './ticketForm';
import { isSendable } from './ticketRules';

interface NewIssueModalProps {
  snapshot: BoardSnapshot;
  defaultReporter: string;
  onClose(): void;
  /**
   * Told the identifier of the new ticket, also when the dialog has been closed meanwhile, and what became of the
   * incident lane; null for a ticket that is no incident.
   */
  onCreated(identifier: string, incidentStart: IncidentStartResult | null): void;
}

/** Where people write a new ticket, beside whatever they are looking at. */
export function NewIssueModal({ snapshot, defaultReporter, onClose, onCreated }: NewIssueModalProps) {
  const [form] = useState(() => openTicketForm(snapshot, defaultReporter.trim()));
  const { besideTickets, ...place } = useDocking();
  const close = useEffectEvent(onClose);

  useEffect(() => {
    const { change } = form.getState();
    change({ shown: true });
    const stop = form.subscribe(({ created }) => created && close());
    return () => {
      stop();
      change({ shown: false });
    };
  }, [form]);

  async function submit() {
    const identifier = await form.getState().submit();
    const { shown, error, incidentStart } = form.getState();
    if (identifier !== null) onCreated(identifier, incidentStart);
    // The reason would otherwise stand in a dialog that nobody sees.
    else if (!shown) useBoardStore.setState({ actionError: error });
  }

  return (
    <TicketFormContext value={form}>
      <Drawer
        {...place}
        label="起票"
        level="newTicketDrawer"
        onEscape={onClose}
        className="transition-[right] duration-300 ease-out"
      >
        <NewIssueHeader besideTickets={besideTickets} onClose={onClose} />
        <Fields />
        <Footer onSubmit={submit} />
      </Drawer>
    </TicketFormContext>
  );
}

function Fields() {
  const { formMode, busy } = useTicketForm(({ formMode, busy }) => ({ formMode, busy }));
  return (
    // What somebody wrote while the ticket is on its way would be in neither the ticket nor the draft.
    <div
      inert={busy}
      className="scroll-area flex min-h-0 flex-1 flex-col gap-5 px-5 py-4 transition-opacity duration-150 inert:opacity-50 inert:delay-200"
    >
      {formMode === 'test' ? <TestTicketFields /> : <NormalTicketFields />}
    </div>
  );
}

function Footer({ onSubmit }: { onSubmit(): void }) {
  const { formMode, busy, error, uploadError, sendable } = useTicketForm((form) => ({
    formMode: form.formMode,
    busy: form.busy,
    error: form.error,
    uploadError: form.uploadError,
    sendable: isSendable(form),
  }));
  return (
    <footer className="flex shrink-0 items-center gap-4 border-t border-line px-5 py-3">
      <div role="alert" className="min-w-0 flex-1 text-sm wrap-anywhere text-danger">
        {error && <p>{error}</p>}
        {uploadError && <p>{uploadError}</p>}
      </div>
      <Button tone="accent" busy={busy} disabled={!busy && !sendable} onClick={onSubmit}>
        {busy ? '起票中…' : formMode === 'test' ? 'テストを登録' : '起票する'}
      </Button>
    </footer>
  );
}
