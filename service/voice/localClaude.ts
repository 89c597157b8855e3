import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { tmpdir } from 'node:os';
import { delimiter, dirname } from 'node:path';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { findInstalledTool } from '../core';

const MODEL = 'claude-haiku-5-5';
const TIMEOUT_MS = 60_000;
const SYSTEM_PROMPT = [
  'あなたはチケット管理アプリ tavin-dev-ops の音声アシスタントです。',
  '答えはそのまま読み上げるので、Markdown・箇条書き・記号・URL・コードを使わず、話し言葉で2〜4文にまとめてください。',
  '最初の1文で結論を言ってください。チケットは番号ではなく件名で呼んでください。',
  '添付のチケット一覧で分からないことは推測せず、分からないと言ってください。',
].join('\n');

/** One answer, without tools, tool servers, settings, commands or a stored conversation: the quickest there is. */
const ARGUMENTS = [
  ['-p', '--model', MODEL, '--tools', '', '--strict-mcp-config', '--setting-sources', ''],
  ['--disable-slash-commands', '--no-session-persistence', '--system-prompt', SYSTEM_PROMPT],
  ['--output-format', 'stream-json', '--verbose', '--include-partial-messages'],
].flat();

async function resolveClaudePath(): Promise<string> {
  const path = await findInstalledTool('claude');
  if (path === null) throw new Failure('このMacに Claude Code（claude コマンド）が見つかりません');
  return path;
}

const SENTENCE_END = /[。！？!?]+|[\r\n]+/g;

/** The finished sentences at the beginning of a text, and what is left. */
export function takeCompleteSentences(text: string): { sentences: string[]; rest: string } {
  let start = 0;
  const sentences = [...text.matchAll(SENTENCE_END)].map(({ index, 0: mark }) => {
    const sentence = text.slice(start, index + mark.length).trim();
    start = index + mark.length;
    return sentence;
  });
  return { sentences: sentences.filter((sentence) => sentence !== ''), rest: text.slice(start) };
}

const textDeltaLineSchema = z.object({
  type: z.literal('stream_event'),
  event: z.object({
    type: z.literal('content_block_delta'),
    delta: z.object({ type: z.literal('text_delta'), text: z.string() }),
  }),
});
const resultLineSchema = z.object({
  type: z.literal('result'),
  is_error: z.boolean().optional(),
  result: z.string().optional(),
});
/** The tool reports much else, which is passed over. */
const lineSchema = z.union([textDeltaLineSchema, resultLineSchema]);

function parseLine(line: string) {
  try {
    return lineSchema.safeParse(JSON.parse(line)).data;
  } catch {
    return undefined;
  }
}

/** Puts the answer together from the tool's output, and passes each sentence on as soon as it is complete. */
function createAnswer(onSentence: (sentence: string) => void) {
  let unreadLine = '';
  let unfinished = '';
  let spoken = '';
  let result: z.output<typeof resultLineSchema> | null = null;

  function say(sentence: string): void {
    spoken += sentence;
    onSentence(sentence);
  }

  return {
    read(output: string): void {
      const lines = (unreadLine + output).split('\n');
      unreadLine = lines.pop() ?? '';
      for (const line of lines.map(parseLine)) {
        if (line?.type === 'result') result = line;
        if (line?.type !== 'stream_event') continue;
        const { sentences, rest } = takeCompleteSentences(unfinished + line.event.delta.text);
        unfinished = rest;
        sentences.forEach(say);
      }
    },
    /** The whole answer, once the tool has ended. */
    end(): string {
      if (result?.is_error) throw new Failure(result.result || 'AIの回答に失敗しました');
      const last = unfinished.trim();
      if (last) say(last);
      return result?.result || spoken;
    },
  };
}

/** What people say never stands on a command line, where every other program could read it. */
const buildPrompt = (question: string, ticketContext: string | null) =>
  ticketContext === null ? question : `${question}\n\n# チケット一覧\n${ticketContext}`;

/** Asks the Claude Code tool on this computer, which answers within seconds. */
export async function answerWithLocalClaude(
  question: string,
  ticketContext: string | null,
  onSentence: (sentence: string) => void,
  timeout = TIMEOUT_MS,
): Promise<string> {
  const path = await resolveClaudePath();
  // A tool that is a script finds its interpreter beside it.
  const PATH = [dirname(path), process.env.PATH].join(delimiter);
  const tool = spawn(path, ARGUMENTS, { cwd: tmpdir(), env: { ...process.env, PATH } });
  const answer = createAnswer(onSentence);
  let complaints = '';
  tool.stdout.setEncoding('utf8').on('data', answer.read);
  tool.stderr.setEncoding('utf8').on('data', (text: string) => {
    complaints += text;
  });
  // A tool that ends before it has read the question says itself what is wrong.
  tool.stdin.on('error', () => {});
  tool.stdin.end(buildPrompt(question, ticketContext));

  const exitCode = await new Promise<number | null>((resolve, reject) => {
    const timer = setTimeout(() => {
      tool.stdout.off('data', answer.read);
      tool.kill('SIGKILL');
      reject(new Failure('手元の AI の回答がタイムアウトしました'));
    }, timeout);
    once(tool, 'close')
      .then(([code]) => resolve(code), reject)
      .finally(() => clearTimeout(timer));
  });
  const text = answer.end();
  if (exitCode !== 0 && !text) {
    throw new Failure(complaints.trim().split('\n').at(-1) || '手元の AI の実行に失敗しました');
  }
  return text;
}
