/*
 * Signs in to a fresh console, finishes its setup, lets it idle and reports the resident memory of
 * the service process alone.
 */
import { execFileSync } from 'node:child_process';
import { setTimeout as delay } from 'node:timers/promises';
import { startPractice } from '../../practice/server';
import { startConsole } from '../console';
import { finishSetup, signIn, usualLogin } from '../steps';
import type { Measurement } from './measurement';

const SETTLING_MS = 10_000;

export const memory: Measurement = {
  name: 'Service process, resident when idle',
  limit: 120,
  unit: ' MB',
  async measure() {
    const practice = await startPractice();
    const { page, process, close } = await startConsole({ practice: practice.origin });
    try {
      await signIn(page, usualLogin(practice));
      await finishSetup(page);
      await delay(SETTLING_MS);
      // The empty title after rss= drops the header, leaving a bare number of kilobytes: 122880
      // becomes 120, just within the limit.
      const kilobytes = execFileSync('ps', ['-o', 'rss=', '-p', String(process.pid)], { encoding: 'utf8' });
      return { value: Number(kilobytes) / 1024 };
    } finally {
      await close();
      await practice.close();
    }
  },
};
