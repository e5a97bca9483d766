/** Requests to the staff desk by sample people. */
import { beforeEach } from 'vitest';
import { createApp } from '../preview/server/app.ts';
import { openTown, startAgain, type Town } from '../preview/server/town.ts';
import { visit } from './visits.ts';

/** `route` is the part of the address after `/workspace`. */
export const atDesk = <View>(town: () => Town, route: string) => {
  const ask = async <Answer>(username: string, body?: object) =>
    (await visit(createApp(town()), username)).call<Answer>(body ? 'POST' : 'GET', `/workspace${route}`, body);
  return {
    ask,
    read: async (username: string) => (await ask<View>(username)).body,
    /** Sends a write and returns its status. */
    send: async (username: string, body: object) => (await ask(username, body)).status,
  };
};

export const naming = (record?: { id: string; revision: number }) => ({ id: record?.id, revision: record?.revision });

/** A town that is reset for each test, with functions to use the tools of the desk as one person. */
export const staffDesk = () => {
  const town = openTown();
  const app = createApp(town);
  beforeEach(() => startAgain(town));
  /** `key` is the part of the address after `/workspace/staff`, or a whole path that begins with `/workspace`. */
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
      /** Sends a write and returns its status. */
      send: async (body: object) => (await post(body)).status,
    };
  };
  return { town, app, tool };
};
