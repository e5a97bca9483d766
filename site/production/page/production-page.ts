/** The page of one production: its guide, its assignments and its tools. */
import { messageOf } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import { deskHead } from '../../kit/parts.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { DrawPage } from '../workspace/work-page.ts';

const foot = deferredPage(() => import('./production-foot.ts'));

/** `phase` is the one in the address. */
export const productionPage =
  (phase?: string): DrawPage<ProductionView> =>
  async (view, context) => {
    const guide = await context.guide();
    guide.select(view, phase);
    await Promise.all([guide.prepare(view), !view.guide && foot.ready()]);
    const isArchive = guide.isArchive(view);
    const drawn = foot.current()?.productionFoot(view, context, isArchive);
    return {
      body: [deskHead({ title: view.event.title }), guide.markup(view), drawn?.body],
      production: view,
      mount(section, signal) {
        if (drawn) return drawn.mount(section, signal);
        foot.ready().then(
          ({ productionFoot }) => signal.aborted || productionFoot(view, context, isArchive).append(section, signal),
          (failure) => signal.aborted || context.toast(messageOf(failure)),
        );
      },
    };
  };
