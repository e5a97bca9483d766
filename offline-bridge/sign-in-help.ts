/** The desktop edition opens at `#/login`. Members go on to their work, and everybody else gets the sign-in dialog. */
import type { Session } from '../site/records/session-records.ts';

export const createSignInHelp = () => {
  let isAsked = false;

  const ask = (): boolean => {
    const button = document.querySelector<HTMLElement>('[data-action="signin"]');
    if (isAsked || !button) return isAsked;
    isAsked = true;
    if (!document.querySelector('#community-dialog[open]')) button.click();
    return true;
  };

  return ({ user, workspace }: Session, offline: boolean): void => {
    if (location.hash !== '#/login') return;
    if (user) {
      location.replace(workspace?.available || workspace?.canManage || workspace?.canStart ? '#/work/home' : '#/shows');
      return;
    }
    if (offline || ask()) return;
    const watch = new MutationObserver(() => ask() && watch.disconnect());
    watch.observe(document, { childList: true, subtree: true });
    setTimeout(() => watch.disconnect(), 8000);
  };
};
