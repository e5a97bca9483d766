/** Reactions on the public home page. It has no session at first: that is read with the first reaction. */
import type { Api } from '../../kit/answers.ts';
import { isAdmitted } from '../../kit/session.ts';
import { mountReactions, react } from '../../kit/widgets/reaction-bars.ts';
import type { ReactionSummary } from '../../records/reaction-records.ts';
import type { Session } from '../../records/session-records.ts';

const api: Api = async (route, method = 'GET', data, headers = {}) => {
  const response = await fetch(`/api/community${route}`, {
    method,
    headers: data ? { 'Content-Type': 'application/json', ...headers } : headers,
    ...(data ? { body: JSON.stringify(data) } : {}),
  });
  if (!response.ok) throw new Error('Reaction unavailable');
  return response.json();
};

/** Fills the reaction bars under `root`, and sends what members pick. Visitors are led to the sign-in. */
export const initPublicReactions = async (root: Document | HTMLElement = document): Promise<void> => {
  let reading: Promise<Session> | undefined;
  const readSession = () => {
    reading ??= api<Session>('/session').catch((failure) => {
      reading = undefined;
      throw failure;
    });
    return reading;
  };
  root.addEventListener('click', ({ target }) => {
    const button = target instanceof Element && target.closest<HTMLElement>('[data-react]');
    if (!button) return;
    void react(button, {
      async send(pick) {
        const session = await readSession();
        if (isAdmitted(session))
          return api<ReactionSummary>('/react', 'POST', pick, { 'X-CSRF-Token': session.csrf ?? '' });
        location.assign('/community/#/join');
        return undefined;
      },
      failed: () => {
        button.title = 'Could not save reaction. Try again.';
      },
    });
  });
  await mountReactions(api, root.querySelectorAll<HTMLElement>('[data-reaction-type]'));
};
