import { ExternalLink } from 'lucide-react';
import type { ReactNode } from 'react';

interface OutsideLinkProps {
  href: string;
  /** Says more than the text, for assistive technology. */
  name?: string;
  children: ReactNode;
}

/** Opens in the system's browser. */
export const OutsideLink = ({ href, name, children }: OutsideLinkProps) => (
  <a
    href={href}
    target="_blank"
    rel="noreferrer"
    aria-label={name}
    className="inline-flex min-h-5 shrink-0 items-center gap-1 rounded-sm text-xs font-semibold text-accent hover:underline"
  >
    {children}
    <ExternalLink className="size-3" aria-hidden />
  </a>
);
