/*
 * A small button with a tooltip that hands its unit back to the caller, who decides how the spec
 * is shown.
 */
import { FileText } from 'lucide-react';
import type { ReactNode } from 'react';
import type { TestUnit } from '#shared/tests/records';
import { Button, Tooltip } from '../kit';

interface SpecButtonProps {
  unit: TestUnit;
  onOpen(unit: TestUnit): void;
  tooltip?: string;
  className?: string;
  children?: ReactNode;
}

/** Opens a unit's spec. A unit without one has no button. */
export function SpecButton(props: SpecButtonProps) {
  // `children` replaces only the text: the icon stays, and the tooltip has to be changed on its
  // own.
  const { unit, onOpen, tooltip = 'テスト内容(仕様書)を見る', className, children = '内容' } = props;
  if (unit.specDoc === null) return null;
  return (
    <Tooltip text={tooltip}>
      <Button
        size="small"
        icon={<FileText aria-hidden className="size-3.5" />}
        onClick={() => onOpen(unit)}
        className={className}
      >
        {children}
      </Button>
    </Tooltip>
  );
}
