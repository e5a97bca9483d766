/**
 * After a new release the server may no longer have the files of a page that is still open. Trying again cannot help
 * then, so a member who waits for such a file is asked to reload the page.
 */
import { isAwaited } from '../kit/sync/writes.ts';

const question = 'The site has been updated. Reload the page to continue? Anything you have not saved will be lost.';

let isAsking = false;

const askToReload = async ({ target }: Event): Promise<void> => {
  const isWaitedFor = isAwaited() || document.querySelector('#community-main[aria-busy=true]');
  if (isAsking || !isWaitedFor || !(target instanceof HTMLLinkElement)) return;
  isAsking = true;
  const answer = await fetch(target.href).catch(() => undefined);
  if (answer?.status === 404 && confirm(question)) {
    // The member has already agreed to lose what is not saved, so the browser must not ask again.
    addEventListener('beforeunload', (event) => event.stopImmediatePropagation(), true);
    location.reload();
  }
  // A page waits for several files, and all of them fail together.
  setTimeout(() => {
    isAsking = false;
  }, 1000);
};

// A file's failure does not bubble, but passes the window on its way down.
addEventListener('error', askToReload, true);
