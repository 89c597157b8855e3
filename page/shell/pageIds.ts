/** Every page that the console can have, in the sidebar's order. */
const PAGE_IDS = [
  'dashboard',
  'board',
  'flow',
  'qa',
  'test',
  'deploy',
  'incident',
  'monitor',
  'maintenance',
  'meeting',
  'team',
  'users',
  'settings',
  'cost',
] as const;
export type PageId = (typeof PAGE_IDS)[number];
