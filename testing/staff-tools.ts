/** A sample person at one tool of the staff desk, for the tests of the preview server. */
import type { createApp } from '../preview/server/app.ts';
import { visit } from './visits.ts';

export const atTool = async <View>(app: ReturnType<typeof createApp>, username: string, address: string) => {
  const { call, ask } = await visit(app, username);
  const to = address.startsWith('/workspace') ? address : `/workspace/staff/show/${address}`;
  return {
    ...{ call, ask },
    read: (query = '') => call<View>('GET', to + query),
    view: async () => (await call<View>('GET', to)).body,
    send: <Answer = Record<string, unknown>>(body: object) => call<Answer>('POST', to, body),
    post: async (body: object) => (await call('POST', to, body)).status,
  };
};
