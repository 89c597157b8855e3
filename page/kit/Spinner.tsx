/*
 * Draws a turning icon, hidden from assistive technology; a given className replaces the default
 * size.
 */
import clsx from 'clsx';
import { LoaderCircle } from 'lucide-react';

export function Spinner({ className = 'size-4' }: { className?: string }) {
  return <LoaderCircle aria-hidden className={clsx('animate-spin', className)} />;
}
