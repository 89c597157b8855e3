/** Puts a link under a ticket's text, a blank line below what stands there. */
function appendMarkdownToken(text: string, token: string): string {
  return `${text.trimEnd()}\n\n${token}\n`.trimStart();
}

/** Takes the link out everywhere, with the blank lines that it leaves behind. */
function removeMarkdownToken(text: string, token: string): string {
  if (!text.includes(token)) return text;
  return text
    .replaceAll(token, '')
    .replace(/\n{3,}/g, '\n\n')
    .replace(/^\n+/, '')
    .replace(/\n{2,}$/, '\n');
}

const imageToken = (assetUrl: string) => `![image](${assetUrl})`;
/** Square brackets in the file's name would end the link's text. */
const fileToken = (fileName: string, assetUrl: string) => `[${fileName.replace(/[[\]]/g, '')}](${assetUrl})`;

export const appendImageMarkdown = (text: string, assetUrl: string) => appendMarkdownToken(text, imageToken(assetUrl));
export const removeImageMarkdown = (text: string, assetUrl: string) => removeMarkdownToken(text, imageToken(assetUrl));
export const appendFileMarkdown = (text: string, fileName: string, assetUrl: string) =>
  appendMarkdownToken(text, fileToken(fileName, assetUrl));
export const removeFileMarkdown = (text: string, fileName: string, assetUrl: string) =>
  removeMarkdownToken(text, fileToken(fileName, assetUrl));
