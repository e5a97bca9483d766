/** The page of a production, around its guide. */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import { deskHead, workSpace } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { ProductionView } from '../../records/production-records.ts';
import { createGuideUI } from './show-guide.ts';

export type GuideScreen = ReturnType<typeof createGuideScreen>;

export const createGuideScreen = ({ api, toast, render, userId }: ScreenHelpers) => {
  let view: ProductionView | undefined;
  const guide = createGuideUI({ api, toast, render, getUser: userId, getView: () => view });
  return {
    async page({ id = '', section, fresh }: Visit): Promise<Markup> {
      view = await fresh(api<ProductionView>(path`/workspace/shows/${id}`));
      guide.select(view, section);
      return workSpace([deskHead({ title: view.event.title }), guide.markup(view)]);
    },
    mount(root: HTMLElement): void {
      // Another page may hold a phase of its own, which is that page's to bind.
      if (!root.querySelector('[data-guide-phase]')) view = undefined;
      guide.mount(root);
    },
    stop: guide.stop,
  };
};
