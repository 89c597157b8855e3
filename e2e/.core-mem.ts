/*
 * Prints the memory and processor time of the console's process after its start, login, first
 * board, thirty more fetches and a rest, against a practice server with a big board.
 */
import { readFileSync } from 'node:fs';
import { startPractice } from '../practice/server';
import { startConsole } from './console';

const practice = await startPractice({ bigBoard: 2000 });
const c = await startConsole({ practice: practice.origin, environment: { NODE_OPTIONS: process.env.OPTS ?? '' } });
/**
 * Splitting at spaces puts user and system time at indexes 13 and 14. They count clock ticks,
 * usually 100 a second, so 150 ticks give 1500 ms.
 */
const stat = () =>
  readFileSync(`/proc/${c.process.pid}/stat`, 'utf8')
    .split(' ')
    .slice(13, 15)
    .map(Number)
    .reduce((a, b) => a + b) * 10;
const rss = (l: string) => {
  const s = readFileSync(`/proc/${c.process.pid}/status`, 'utf8');
  console.log(l, s.match(/VmRSS.*/)?.[0], s.match(/RssAnon.*/)?.[0], 'cpu ms', stat());
};
const { page } = c;
rss('start');
const call = (text: string) =>
  page.evaluate(text).catch((e) => {
    console.log('OUT', c.output());
    throw e;
  });
await call("quillmark.login({loginId:'sagiri',password:'sakura-no-michi'})");
rss('login');
await call("quillmark.saveSettings({version:1,userName:'x',themeId:'light',onboardingCompleted:true})");
await page.waitForTimeout(1000);
rss('board');
for (let i = 0; i < 30; i++) await call("quillmark.fetchBoard('PelorinTeam')");
rss('30 boards');
await page.waitForTimeout(5000);
rss('idle');
console.log(c.output());
await c.close();
await practice.close();
process.exit(0);
