/** The dispatch panel in the control room. It loads after the page; if it fails, it is left out. */
import { isRefusal } from '../../kit/answers.ts';
import { fill, html, nothing } from '../../kit/markup.ts';
import { panel } from '../../kit/parts.ts';
import { readAddress } from '../../kit/places.ts';
import type { Drawn, OpenRoom } from '../../kit/room.ts';
import type { CrewDispatch } from '../../records/flow-records.ts';
import { dispatchTitle, followDispatch, liveBlock, redrawBlock } from './dispatch-block.ts';

export const openRoom: OpenRoom = (shell) => {
  let life = new AbortController();

  const follow = ({ root, visit }: Drawn): void => {
    life.abort();
    const page = root.querySelector<HTMLElement>('[data-show-day]');
    const show = readAddress('show-day/:show', visit.segments)?.places.show;
    if (!page || !show) return;
    life = new AbortController();
    let newest: CrewDispatch | undefined;
    const slot = () => page.querySelector('[data-day-dispatch]');

    const paint = (): void => {
      const place = slot();
      const line = page.querySelector('[data-day-latest]');
      const latest = newest?.changed[0];
      if (line) fill(line, latest ? html`<strong>Latest crew update</strong> ${latest.title}` : nothing);
      if (!place) return;
      if (!newest) fill(place, nothing);
      else if (place.firstElementChild) redrawBlock(place, newest, true);
      else
        fill(
          place,
          panel(dispatchTitle, liveBlock(newest, true), { attributes: html`data-flow-day-compact="${show}"` }),
        );
    };
    const take = (view: CrewDispatch): void => {
      newest = view;
      paint();
    };

    // The offline copy has no place for it, and a redraw leaves the place empty, so draw it again.
    page.addEventListener('kx-redrawn', ({ target }) => target === page && paint(), { signal: life.signal });
    void followDispatch(shell, page, show, life.signal, {
      paused: () => !slot(),
      apply: take,
      // Members without access see no panel. Once it is shown, it stays even after a refusal.
      ends: (failure) => !newest && isRefusal(failure),
    }).now();
  };

  const name = 'compact dispatch';
  return {
    name,
    steps: [
      { at: 'leaving', name, run: () => life.abort() },
      { at: 'drawn', name, run: follow },
    ],
  };
};
