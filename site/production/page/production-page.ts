/** The page of one production: its guide, or what there is without one. */
import { deskHead, titleOfShow } from '../../kit/parts.ts';
import type { ProductionView } from '../../records/production-records.ts';
import type { DrawPage } from '../workspace/work-page.ts';

/** `phase` is the one in the address. */
export const productionPage =
  (phase?: string): DrawPage<ProductionView> =>
  async (view, context) => {
    const guide = await context.guide();
    guide.select(view, phase);
    await guide.prepare();
    const head = deskHead({ title: titleOfShow(view.event.title, 'Phases') });
    const body = [head, guide.markup(view)];
    if (view.guide && !guide.isArchive(view)) return { body, production: view };
    const { onRecord, withoutGuide } = await import('./production-foot.ts');
    if (view.guide) return { body: [body, onRecord(view)], production: view };
    const page = withoutGuide(view, context);
    return { ...page, body: [head, page.body] };
  };
