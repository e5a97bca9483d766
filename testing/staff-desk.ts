/** Sample people at the staff desk of a town. */
import { createApp } from '../preview/server/app.ts';
import type { Town } from '../preview/server/town.ts';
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
