import { parseJson } from '#shared/lib/json';

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const TEXT_OR_NUMBER = /"(?:\\.|[^"\\])*"|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/g;
const isInexact = (token: string) =>
  /^-?\d+$/.test(token) && Number.isFinite(Number(token)) && BigInt(Number(token)) !== BigInt(token);

/**
 * Reads JSON that is meant for documents; undefined when it is none. Whole numbers that are too long for JavaScript,
 * such as ids, become typed values: as plain numbers they would silently be stored as others.
 */
export const parseDocumentJson = (text: string): unknown =>
  parseJson(
    text.replace(TEXT_OR_NUMBER, (token) =>
      isInexact(token) ? JSON.stringify({ $type: 'integer', value: token }) : token,
    ),
  );
