import type { ReactNode } from 'react';

/** Signs of our own for services whose marks are theirs. Drawn in the text's colour, beside a name or a tooltip. */
function mark(shape: ReactNode) {
  return ({ className = 'size-4' }: { className?: string }) => (
    <svg
      viewBox="0 0 24 24"
      aria-hidden
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
      className={className}
    >
      {shape}
    </svg>
  );
}

/** The head of a cat. */
export const GithubIcon = mark(
  <path d="M4.5 3.5 9 6a12 12 0 0 1 6 0l4.5-2.5v7.5a7.5 8.5 0 0 1-15 1z" fill="currentColor" />,
);

/** A spark. */
export const ClaudeIcon = mark(<path d="M12 3v18M4.2 7.5l15.6 9M4.2 16.5l15.6-9" strokeWidth="2.6" />);

/** A hexagon around its centre. */
export const OpenAiIcon = mark(
  <>
    <path d="m12 2.5 8.2 4.75v9.5L12 21.5l-8.2-4.75v-9.5z" />
    <circle cx="12" cy="12" r="3.2" />
  </>,
);
