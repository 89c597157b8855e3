/** How the rest of the console names a page. */
export type PageId =
  | 'dashboard'
  | 'board'
  | 'flow'
  | 'qa'
  | 'test'
  | 'deploy'
  | 'incident'
  | 'monitor'
  | 'maintenance'
  | 'meeting'
  | 'team'
  | 'users'
  | 'settings'
  | 'cost';
