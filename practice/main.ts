import { startPractice } from './server';

/** The practice platform as a program of its own. Its tickets then outlive the consoles that work on them. */

const DEFAULT_PORT = 47_830;

const practice = await startPractice({
  port: Number(process.env.QUILLMARK_PRACTICE_PORT ?? DEFAULT_PORT),
  bigBoard: Number(process.env.QUILLMARK_PRACTICE_BIG_BOARD ?? 0),
});
console.log(JSON.stringify({ practice: practice.origin, logins: practice.logins }));
