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
  /** `key` is what follows `/workspace/staff`. */
  const tool = async <View>(username: string | undefined, key: string) => {
    const { call } = await visit(app, username);
    const read = (end = '') => call<View>('GET', `/workspace/staff${key}${end}`);
    return {
      ...{ call, read, view: async (end = '') => (await read(end)).body },
      post: <Answer = Record<string, string>>(body: object, end = '') =>
        call<Answer>('POST', `/workspace/staff${key}${end}`, body),
    };
  };
  return { town, tool };
};
