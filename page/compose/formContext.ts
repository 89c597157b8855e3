import { createContext, use } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { TicketForm, TicketFormStore } from './ticketForm';

export const TicketFormContext = createContext<TicketFormStore | null>(null);

function useFormStore(): TicketFormStore {
  const store = use(TicketFormContext);
  if (!store) throw new Error('There is no new ticket around this component');
  return store;
}

/** What a part of the dialog shows of the new ticket. It is drawn again only when that changes. */
export const useTicketForm = <Shown>(select: (form: TicketForm) => Shown): Shown =>
  useStore(useFormStore(), useShallow(select));
