/*
 * Copies a link and confirms it on the button itself, as an icon alone or with words. Label and
 * icon both follow `copied` from useCopying, so they change together.
 */
import { Check, Link } from 'lucide-react';
import type { MouseEvent } from 'react';
import { Button, IconButton } from '../kit';
import { useCopying } from '../shell';

interface CopyLinkButtonProps {
  url: string;
  iconOnly?: boolean;
  iconSize?: number;
  className?: string;
}

export function CopyLinkButton({ url, iconOnly, iconSize = 11, className }: CopyLinkButtonProps) {
  const { copied, copy } = useCopying();
  const label = copied ? 'コピーしました' : 'リンクをコピー';
  const icon = copied ? <Check size={iconSize} className="text-success" /> : <Link size={iconSize} />;
  // The button may stand in a card that opens on a click.
  const onClick = (event: MouseEvent) => {
    // Has to stop here: further up, the same click would open the card as well.
    event.stopPropagation();
    copy(url);
  };
  return iconOnly ? (
    <IconButton label={label} onClick={onClick} className={className}>
      {icon}
    </IconButton>
  ) : (
    <Button tone="quiet" size="small" icon={icon} title={label} onClick={onClick} className={className}>
      {label}
    </Button>
  );
}
