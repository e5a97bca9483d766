/** Sample people at the staff desk of a town. */
import { beforeEach } from 'vitest';
import { createApp } from '../preview/server/app.ts';
import { openTown, startAgain, type Town } from '../preview/server/town.ts';
import { visit } from './visits.ts';

/** `route` is what follows `/workspace`. */
export const atDesk = <View>(town: () => Town, route: string) => {
  const ask = async <Answer>(username: string, body?: object) =>
    (await visit(createApp(town()), username)).call<Answer>(body ? 'POST' : 'GET', `/workspace${route}`, body);
  return {
    ask,
    read: async (username: string) => (await ask<View>(username)).body,
    /** The status of a write. */
    send: async (username: string, body: object) => (await ask(username, body)).status,
  };
};

export const naming = (record?: { id: string; revision: number }) => ({ id: record?.id, revision: record?.revision });

/** A town that starts again for each test, and its tools as one person meets them over several calls. */
export const staffDesk = () => {
  const town = openTown();
  const app = createApp(town);
  beforeEach(() => startAgain(town));
  /** `key` is what follows `/workspace/staff`, or a whole path that begins with `/workspace`. */
  const tool = async <View>(username: string | undefined, key: string) => {
    const { call, ask } = await visit(app, username);
    const path = key.startsWith('/workspace') ? key : `/workspace/staff${key}`;
    const read = (end = '') => call<View>('GET', path + end);
    const post = <Answer = Record<string, string>>(body: object, end = '') => call<Answer>('POST', path + end, body);
    return {
      call,
      ask,
      read,
      post,
      view: async (end = '') => (await read(end)).body,
      /** The status of a write. */
      send: async (body: object) => (await post(body)).status,
    };
  };
  return { town, app, tool };
};
