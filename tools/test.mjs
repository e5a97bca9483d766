/** Checks, builds and tests everything, on a machine that may have nothing but Node.js and npm. */
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { secondTries } from './second-tries.mjs';
import { attempt, build, install, step } from './steps.mjs';

const reports = { modules: '.cache/modules.json', journeys: '.cache/journeys.json' };

install();
/**
 * Loaded only after `install()`, as a static import would be resolved before any package is there.
 */
const { chromium, missingEngines } = await import('./browsers.mjs');
const missing = missingEngines();
process.env.CHROMIUM = chromium();
const unplayed = missing.map((name) => `Nothing is played in ${name}, which cannot be had here.`).join('\n');
// Without Chromium nothing goes on; another missing engine only stops a run in CI.
if (missing.includes('Chromium') || (missing.length && process.env.CI)) {
  console.error(`\n${unplayed}`);
  process.exit(1);
}
// Removes old reports, so that a runner that crashes cannot be judged by its last run.
rmSync('.cache', { recursive: true, force: true });
mkdirSync('.cache');

step('npx biome ci --colors=off .');
step('npx tsc');
/**
 * Not a `step`: the journeys still run when module tests fail, and both are counted at the end.
 */
const modules = attempt(`npx vitest run --reporter=default --reporter=json --outputFile=${reports.modules}`);
build();
const journeys = attempt('npx playwright test --reporter=list,json', {
  PLAYWRIGHT_JSON_OUTPUT_NAME: reports.journeys,
});

/** @param {string} file */
const read = (file) => {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // A missing or broken report counts as zero tests; `broken` below still makes a failed runner
    // fail the run.
    return {};
  }
};
const beside = read(reports.modules);
const journeyReport = read(reports.journeys);
const played = journeyReport.stats ?? {};
/**
 * Flaky journeys count as passed, and are listed by name below.
 */
const passed = (beside.numPassedTests ?? 0) + (played.expected ?? 0) + (played.flaky ?? 0);
const failed = (beside.numFailedTests ?? 0) + (played.unexpected ?? 0);
// A test runner that stopped without reporting a failure counts as failed.
const broken = (modules && journeys) || failed ? 0 : 1;
for (const name of secondTries(beside, journeyReport)) console.log(`\nNeeded a second try: ${name}`);
if (unplayed) console.log(`\n${unplayed}`);
console.log(`\n${passed} passed, ${failed + broken} failed`);
process.exit(failed + broken ? 1 : 0);
