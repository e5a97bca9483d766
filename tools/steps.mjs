/** Runs commands one after the other, and prints which. */
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

/**
 * Whether a command did its work.
 * @param {string} command @param {NodeJS.ProcessEnv} [env]
 */
export const attempt = (command, env = {}) => {
  console.log(`\n$ ${command}`);
  return spawnSync(command, { shell: true, stdio: 'inherit', env: { ...process.env, ...env } }).status === 0;
};

/**
 * Runs a command that the rest depends on.
 * @param {string} command @param {NodeJS.ProcessEnv} [env]
 */
export const step = (command, env) => {
  if (attempt(command, env)) return;
  console.error(`\nThis failed: ${command}`);
  process.exit(1);
};

const installed = 'node_modules/.installed-lock';

/** Installs the packages of the lock file, unless exactly these are there. */
export const install = () => {
  const lock = readFileSync('package-lock.json', 'utf8');
  if (existsSync(installed) && readFileSync(installed, 'utf8') === lock) return;
  step('npm ci --no-audit --no-fund');
  writeFileSync(installed, lock);
};

/** Builds the site and its preview server. */
export const build = () => {
  step('npx vite build');
  step('npx vite build --config vite.preview.config.ts');
  step('npx vite build --config vite.door.config.ts');
  step('npx vite build --config vite.bridge.config.ts');
};
