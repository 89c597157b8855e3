import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Panel } from '../kit';

interface SectionProps {
  /** Also the section's anchor. */
  id: string;
  icon: LucideIcon;
  title: string;
  about: string;
  /** Beside the title, at the right. */
  aside?: ReactNode;
  children: ReactNode;
}

/** A part of a settings page: what it is, a line on what it is for, and its controls. */
export const Section = ({ id, icon: Icon, title, about, aside, children }: SectionProps) => (
  <Panel
    id={id}
    aria-label={title}
    icon={<Icon className="size-4" aria-hidden />}
    title={title}
    actions={aside}
    tabIndex={-1}
    className="scroll-mt-4 outline-none"
  >
    <p className="mb-4 text-xs leading-relaxed text-mute">{about}</p>
    {children}
  </Panel>
);
