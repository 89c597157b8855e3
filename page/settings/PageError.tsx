import { X } from 'lucide-react';
import type { ComponentProps } from 'react';
import { IconButton, Notice } from '../kit';

interface PageErrorProps {
  tone: ComponentProps<typeof Notice>['tone'];
  children: string;
  onClose(): void;
}

/** What went wrong stays in sight, however far down the page the button stands that was pressed. */
export const PageError = ({ tone, children, onClose }: PageErrorProps) => (
  <Notice
    tone={tone}
    className="sticky top-3 z-10 shadow-pop"
    action={
      <IconButton label="閉じる" onClick={onClose} className="-my-1 -mr-1.5">
        <X className="size-4" />
      </IconButton>
    }
  >
    {children}
  </Notice>
);
