/*
 * Renders Markdown to a static HTML string and checks the result for links, pictures, raw HTML and
 * SVG blocks.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { Markdown } from './Markdown';

const render = (text: string) => renderToStaticMarkup(<Markdown>{text}</Markdown>);

test('links open outside, and unsafe addresses lead nowhere', () => {
  expect(render('[仕様](https://example.com/a)')).toContain(
    '<a href="https://example.com/a" target="_blank" rel="noreferrer">',
  );
  // The link loses its address but stays a link, while the picture is dropped altogether, since
  // the `img` renderer returns null for an empty `src`.
  expect(render('[x](javascript:alert(1)) ![y](data:text/html,z)')).not.toMatch(/javascript:|data:text/);
  expect(render('<img src=x onerror=alert(1)><script>alert(1)</script>')).not.toMatch(/<(img|script)/);
});

test('pictures that stand in the text are shown', () => {
  expect(render('![図](data:image/png;base64,AAAA)')).toContain('src="data:image/png;base64,AAAA" alt="図"');
});

test('a block of SVG is a picture, any other block is code', () => {
  // The fence leaves a newline after the SVG. The expected address ends in `%3E` and not `%0A`
  // because the renderer trims the text before encoding it.
  const block = (language: string) => render(`\`\`\`${language}\n<svg id="a"/>\n\`\`\``);
  expect(block('svg')).toContain('src="data:image/svg+xml;utf8,%3Csvg%20id%3D%22a%22%2F%3E" alt="図解"');
  expect(block('svg')).not.toContain('<pre>');
  expect(block('xml')).toMatch(/<pre><code class="language-xml">&lt;svg/);
});
