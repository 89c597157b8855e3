import { create } from 'zustand';

interface OrderModalStore {
  open: boolean;
  show(): void;
  hide(): void;
}

/** Whether the dialog for the implementation order stands open. Any screen may show it. */
export const useOrderModalStore = create<OrderModalStore>()((set) => ({
  open: false,
  show: () => set({ open: true }),
  hide: () => set({ open: false }),
}));
