/*
 * Lets a single capture handler serve a whole page: it climbs from the clicked element to the
 * nearest match of the selector, and skips disabled controls and people who prefer reduced motion.
 */
import type { MouseEvent } from 'react';

const PRESS_ID = 'press';

/** For a page's `onClickCapture`: the pressed control gives way a little, down to `scale`. */
export function pressFeedback(controls: string, scale: number) {
  const frames = [
    { transform: 'none' },
    { transform: `translateY(1px) scale(${scale})`, offset: 0.3 },
    { transform: 'none' },
  ];
  return ({ target }: MouseEvent): void => {
    const control = (target as Element).closest(controls);
    if (!control || control.matches(':disabled, :has(input:disabled)')) return;
    // A quick second press starts afresh; the id spares the control's other running animations.
    for (const animation of control.getAnimations()) if (animation.id === PRESS_ID) animation.cancel();
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    control.animate(frames, { id: PRESS_ID, duration: 160, easing: 'ease-out' });
  };
}
