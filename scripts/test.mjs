/**
 * Everything that must hold before a change is done: types, the linter with the arrows between the rooms,
 * the unit tests, the build, and the end-to-end tests in a real browser. What can run side by side does.
 */
import { spawn } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { withKeychain } from './keychain.mjs';
import { main, root, setup } from './setup.mjs';

const reports = join(root, 'build/tests');

await main(async () => {
  setup();
  const results = await Promise.all([
    step('Type check', 'node_modules/typescript/bin/tsc', '--noEmit'),
    step('Linter', 'node_modules/@biomejs/biome/bin/biome', 'check', '--error-on-warnings', '.'),
    tests('unit'),
    step('Build', 'scripts/build.mjs'),
  ]);
  const isBuilt = results.at(-1).ok;
  if (isBuilt) results.push(await tests('e2e'));
  else console.log('✗ End-to-end tests: not run, because the build failed');

  const failed = results.filter((result) => !result.ok);
  if (failed.length > 0) console.log(`\nFailed: ${failed.map((result) => result.name).join(', ')}`);
  const sum = (key) => results.reduce((total, result) => total + result[key], 0);
  console.log(`\n${sum('passed')} passed, ${sum('failed')} failed`);
  return failed.length > 0 ? 1 : 0;
});

/** Runs a Node.js program to its end. Its output is shown when it fails. One that counts no tests fails as one. */
async function step(name, ...words) {
  const started = performance.now();
  const { code, output } = await run(words);
  const ok = code === 0;
  console.log(`${ok ? '✓' : '✗'} ${name} (${((performance.now() - started) / 1000).toFixed(1)} s)`);
  if (!ok) console.log(output);
  return { name, ok, passed: 0, failed: ok ? 0 : 1 };
}

async function tests(project) {
  const report = join(reports, `${project}.json`);
  rmSync(report, { force: true });
  const name = project === 'unit' ? 'Unit tests' : 'End-to-end tests';
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  const result = await step(name, 'node_modules/vitest/vitest.mjs', 'run', '--project', project, ...reporters);
  if (!existsSync(report)) return result;
  const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));
  // A test file that cannot even be loaded fails the run without a failed test.
  return { ...result, passed: numPassedTests, failed: numFailedTests || result.failed };
}

function run(words) {
  return new Promise((resolve, reject) => {
    const program = spawn(process.execPath, words, {
      cwd: root,
      env: { ...withKeychain(process.env), ...(process.stdout.isTTY && { FORCE_COLOR: '1' }) },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    for (const stream of [program.stdout, program.stderr]) {
      stream.setEncoding('utf8').on('data', (text) => {
        output += text;
      });
    }
    program.on('error', reject).on('close', (code) => resolve({ code, output }));
  });
}
