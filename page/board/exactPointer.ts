import { PointerSensor, type PointerSensorProps } from '@dnd-kit/core';
import { flushSync } from 'react-dom';

/**
 * A dragged thing belongs where the hand lets it go, not where it was last drawn: on a busy computer a quick
 * hand is a column further by then. The last move is therefore drawn before the drop is worked out.
 */
export class ExactPointer extends PointerSensor {
  constructor(props: PointerSensorProps) {
    type Coordinates = Parameters<typeof props.onMove>[0];
    let last: Coordinates | null = null;
    super({
      ...props,
      onMove: (coordinates) => {
        last = coordinates;
        props.onMove(coordinates);
      },
      onEnd: () => {
        const coordinates = last;
        if (coordinates) flushSync(() => props.onMove(coordinates));
        props.onEnd();
      },
    });
  }
}
