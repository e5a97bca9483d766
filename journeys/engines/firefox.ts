import type { Browser } from '@playwright/test';

/** Playwright's internal connection to a browser. */
interface Line {
  send(command: string, values: unknown): Promise<unknown>;
}

interface WithLine {
  _connection: { toImpl(browser: Browser): { _browserSession?: Line } };
}

/**
 * An installed Firefox may be older than Playwright expects. It then refuses every page, as it cannot pretend to prefer
 * dark colours. No journey needs that, so the request is left out.
 */
export const spareFirefox = (browser: Browser): void => {
  const line = (browser as unknown as WithLine)._connection.toImpl(browser)._browserSession;
  // Playwright's own Firefox uses another protocol.
  if (!line) return;
  const lines: Line = Object.getPrototypeOf(line);
  const { send } = lines;
  lines.send = async function (command, values) {
    return command === 'emulation.setMediaFeaturesOverride' ? {} : send.call(this, command, values);
  };
};
