/**
 * Shows saved on this device, without an account. If the browser stores nothing, they last until the page is closed.
 */

const key = 'kx-device-saves:v1';
const mostSaves = 1000;
const longestId = 100;

let memory: string[] = [];
let persistent = true;

const isId = (id: unknown): id is string => typeof id === 'string' && id.length <= longestId;

const read = (): string[] => {
  if (!persistent) return memory;
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(key) ?? '[]');
    memory = [...new Set(Array.isArray(stored) ? stored.filter(isId) : [])].slice(0, mostSaves);
  } catch {
    persistent = false;
  }
  return memory;
};

const write = (ids: string[]): boolean => {
  memory = ids;
  try {
    localStorage.setItem(key, JSON.stringify(ids));
    return true;
  } catch {
    persistent = false;
    return false;
  }
};

const announce = (): void => void document.dispatchEvent(new CustomEvent('kx:device-plans'));

export interface DevicePlans {
  /** Oldest first. */
  ids: string[];
  persistent: boolean;
}

export const devicePlans = (): DevicePlans => ({ ids: [...read()], persistent });

export const setDevicePlan = (id: string, saved: boolean): DevicePlans => {
  const others = read().filter((other) => other !== id);
  if (write([...others, ...(saved && isId(id) ? [id] : [])].slice(-mostSaves))) persistent = true;
  announce();
  return devicePlans();
};

export const clearDevicePlans = (ids: readonly string[]): void => {
  write(read().filter((id) => !ids.includes(id)));
  announce();
};

/** Runs the callback whenever the saves change, here or in another tab. */
export const onDevicePlans = (changed: () => void): void => {
  document.addEventListener('kx:device-plans', changed);
  addEventListener('storage', (event) => {
    if (event.key === key || event.key === null) changed();
  });
};
