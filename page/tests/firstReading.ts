import { useState } from 'react';

/** Whether something has been read once. Later readings go on behind what people see. */
export function useIsRead(loading: boolean): boolean {
  const [isRead, setRead] = useState(!loading);
  if (!loading && !isRead) setRead(true);
  return isRead || !loading;
}
