import { memo, type ReactNode } from 'react';
import ReactMarkdown, { type Components, defaultUrlTransform, type ExtraProps } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { useLightboxStore } from './Lightbox';
import { linkTickets } from './ticketReferences';

/** Pictures may stand in the text itself; every other address must be a safe one. */
const urlTransform = (url: string): string => (url.startsWith('data:image/') ? url : defaultUrlTransform(url));

const SVG_LANGUAGE = 'language-svg';

/** Whether a preformatted block is a diagram that its text draws. */
function isSvgCodeNode(block: ExtraProps['node']): boolean {
  const code = block?.children[0];
  if (code?.type !== 'element' || code.tagName !== 'code') return false;
  const { className } = code.properties;
  return (Array.isArray(className) || typeof className === 'string') && className.includes(SVG_LANGUAGE);
}

const childText = (children: ReactNode): string =>
  Array.isArray(children) ? children.join('') : String(children ?? '');

function ZoomImage({ src, alt, className }: { src: string; alt: string; className?: string }) {
  return (
    <button type="button" className="markdown-picture" onClick={() => useLightboxStore.getState().open(src, alt)}>
      <img src={src} alt={alt} loading="lazy" className={className} />
    </button>
  );
}

const components: Components = {
  // The window hands every request for a new one to the system's browser.
  a: ({ node: _, children, ...link }) => (
    <a {...link} target="_blank" rel="noreferrer">
      {children}
    </a>
  ),
  img: ({ src, alt = '' }) => (src && typeof src === 'string' ? <ZoomImage src={src} alt={alt} /> : null),
  pre: ({ node, children }) => (isSvgCodeNode(node) ? children : <pre>{children}</pre>),
  code: ({ className, children }) =>
    className?.includes(SVG_LANGUAGE) ? (
      <ZoomImage
        src={`data:image/svg+xml;utf8,${encodeURIComponent(childText(children).trim())}`}
        alt="図解"
        className="markdown-diagram"
      />
    ) : (
      <code className={className}>{children}</code>
    ),
};

interface MarkdownProps {
  /** Given: tickets of the project with this prefix are links wherever the text names them. */
  ticketPrefix?: string;
  children: string;
}

/** Every Markdown text that the console shows. HTML inside the text stays text. */
export const Markdown = memo(function Markdown({ ticketPrefix, children }: MarkdownProps) {
  return (
    <div className="markdown">
      <ReactMarkdown
        remarkPlugins={ticketPrefix ? [remarkGfm, [linkTickets, ticketPrefix]] : [remarkGfm]}
        urlTransform={urlTransform}
        components={components}
      >
        {children}
      </ReactMarkdown>
    </div>
  );
});
