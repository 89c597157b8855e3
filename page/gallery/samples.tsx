/*
 * Holds the sample texts, the empty handler and the wrapping row that the gallery sections share.
 */
import type { ReactNode } from 'react';

export const LONG_TITLE =
  '受注一覧で絞り込み条件を変えたあとに戻ると、選択していた行と並び順が元に戻ってしまう問題を直す';
export const IDENTIFIER = 'feature/PELORIN-1284-keep-selection-after-return';

export const noop = () => {};

export const Row = ({ children }: { children: ReactNode }) => (
  <div className="mb-3 flex flex-wrap items-center gap-2 last:mb-0">{children}</div>
);
