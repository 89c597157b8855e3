import { Check, Link } from 'lucide-react';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { quillmark } from '#bridge/page';
import { Button, IconButton } from '../kit';

const COPIED_FEEDBACK_MS = 2000;

/** Copies an address, and knows for a moment that it did. */
export function useCopyLink() {
  const [copied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  async function copy(url: string): Promise<void> {
    const { ok } = await quillmark.copyText(url).catch(() => ({ ok: false }));
    if (!ok) return;
    clearTimeout(timer.current);
    setCopied(true);
    timer.current = setTimeout(() => setCopied(false), COPIED_FEEDBACK_MS);
  }
  return { copied, copy };
}

interface CopyLinkButtonProps {
  url: string;
  iconOnly?: boolean;
  iconSize?: number;
  className?: string;
}

export function CopyLinkButton({ url, iconOnly, iconSize = 11, className }: CopyLinkButtonProps) {
  const { copied, copy } = useCopyLink();
  const label = copied ? 'コピーしました' : 'リンクをコピー';
  const icon = copied ? <Check size={iconSize} className="text-success" /> : <Link size={iconSize} />;
  // The button may stand in a card that opens on a click.
  const onClick = (event: MouseEvent) => {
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
