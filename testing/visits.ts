/** Fake browsers for tests of the server. */
import type { createApp } from '../preview/server/app.ts';

type App = ReturnType<typeof createApp>;

/** A new browser, signed in as a sample person or as nobody. */
export const visit = async (app: App, username?: string) => {
  let cookie = '';
  let csrf = '';
  const ask = async (path: string, init: RequestInit = {}) => {
    const answer = await app.request(path, { ...init, headers: { ...init.headers, cookie } });
    cookie = answer.headers.get('Set-Cookie')?.split(';')[0] ?? cookie;
    return answer;
  };
  /** Sends a body that is already a text. */
  const send = (method: string, path: string, body?: string, token = csrf) =>
    ask(`/api/community${path}`, { method, headers: { 'X-CSRF-Token': token }, ...(body !== undefined && { body }) });
  const call = async <Answer = Record<string, unknown>>(method: string, path: string, body?: unknown, token = csrf) => {
    const answer = await send(method, path, JSON.stringify(body), token);
    const read = (await answer.json()) as Answer & { csrf?: string; error?: string };
    csrf = read.csrf ?? csrf;
    return { status: answer.status, body: read };
  };
  if (username) await ask('/preview/sign-in', { method: 'POST', body: new URLSearchParams({ username }) });
  await call('GET', '/session');
  return { ask, send, call };
};
