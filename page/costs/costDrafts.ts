import { create } from 'zustand';

/** What people have typed into the editors and not added yet: it waits while they look at other tabs and pages. */
export const useCostDrafts = create<{ label: string; dollars: string; projectId: string }>()(() => ({
  label: '',
  dollars: '',
  projectId: '',
}));
