/** Lists the flaky tests of a run: those that failed first and passed when they were repeated. */
import { relative } from 'node:path';

/**
 * @typedef {{ status: string, fullName: string, failureMessages?: string[] | null }} ModuleTest
 * @typedef {{ testResults?: { name: string, assertionResults: ModuleTest[] }[] }} ModuleReport
 * @typedef {{ file: string, title: string, tests: { status: string, projectName: string }[] }} Journey
 * @typedef {{ suites?: JourneyReport[], specs?: Journey[] }} JourneyReport
 */

/** @param {JourneyReport} suite @returns {Journey[]} */
const journeysOf = ({ suites = [], specs = [] }) => [...specs, ...suites.flatMap(journeysOf)];

/** @param {ModuleReport} modules @param {JourneyReport} journeys */
export const secondTries = (modules, journeys) => [
  // A test that passed in the end still lists the failures of its earlier attempts.
  ...(modules.testResults ?? []).flatMap(({ name, assertionResults }) =>
    assertionResults
      .filter(({ status, failureMessages }) => status === 'passed' && failureMessages?.length)
      .map(({ fullName }) => `${relative('.', name)} › ${fullName}`),
  ),
  ...journeysOf(journeys).flatMap(({ file, title, tests }) =>
    tests
      .filter(({ status }) => status === 'flaky')
      .map(({ projectName }) => `journeys/${file} › ${title} (${projectName})`),
  ),
];
