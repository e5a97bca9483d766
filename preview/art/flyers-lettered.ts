/** Flyer designs that consist mainly of lettering. */
import { around, block, type Chance, dot, marks, pairs, shape, stroke, times } from './drawing.ts';
import { across, type Design, details, heavier, shout } from './flyer-sheet.ts';
import { type Box, type Face, filling, fitted, line, type Point, stretched } from './letters.ts';

/** A torn or cut piece of paper under something. */
const scrap = (
  x: number,
  y: number,
  width: number,
  height: number,
  random: Chance,
  look: string,
  rough = 5,
): string => {
  // Gives twelve points from one corner towards the next but not the next corner itself, since the
  // following side starts there. With `rough` 5, each coordinate strays by at most 2.5.
  const edge = (from: Point, to: Point): Point[] =>
    times(
      12,
      (step): Point => [
        from[0] + ((to[0] - from[0]) * step) / 12 + (random() - 0.5) * rough,
        from[1] + ((to[1] - from[1]) * step) / 12 + (random() - 0.5) * rough,
      ],
    );
  // The corners go round in order, and `% 4` joins the last to the first, so the four edges make
  // one outline of 48 points.
  const corners: Point[] = pairs(x, y, x + width, y, x + width, y + height, x, y + height);
  return shape(
    corners.flatMap((corner, side) => edge(corner, corners[(side + 1) % 4] as Point)),
    look,
  );
};

/** A letter as big as its scrap; narrow ones and signs keep their proportions. */
const cut = (face: Face, letter: string, box: Box): string =>
  /[A-HJ-Z02-9&]/.test(letter)
    ? stretched(face, letter, box)
    : line(face, letter, { ...box, y: box.y + box.height }, box.height * 1.15, { align: 'middle' });

/**
 * Three layers: strips of paper behind, then the title with each letter on its own scrap, then the
 * details on one big, slightly tilted scrap. The order matters, as each layer covers the one
 * before.
 */
const cutup: Design = {
  height: 1131,
  draw(sheet) {
    const { random, paper, ink } = sheet;
    const faces: Face[] = [
      'anton',
      'alfa-slab-one',
      'special-elite',
      'bungee',
      'instrument-serif',
      'saira-stencil-one',
      'pirata-one',
    ];
    // Every third strip, starting with the first, has the accent colour. The others are ink with
    // an opacity from 0.15 to 0.9, so that overlaps show.
    const strips = marks(13, (index) => {
      const look =
        index % 3 ? `fill="${ink}" opacity="${(0.15 + random() * 0.75).toFixed(2)}"` : `fill="${sheet.accent}"`;
      return `<g transform="rotate(${(random() * 24 - 12).toFixed(1)} 400 ${index * 70})">${scrap(random() * 300 - 150, index * 66 - 30, 500 + random() * 400, 30 + random() * 50, random, look, 9)}</g>`;
    });
    // Here only the rows and their boxes are needed, not finished lettering, because each letter
    // gets its own face, colour and tilt below.
    const rows = fitted('anton', shout(sheet.title), across(110, 620, 50));
    const letters = rows
      .map(({ text, box }) => {
        // Spreading the text splits it by code point, so a sign made of two UTF-16 units stays
        // whole. All letters of a row then get cells of equal width.
        const cells = [...text];
        const width = box.width / cells.length;
        return cells
          .map((letter, index) => {
            // A space keeps its cell, which leaves a gap between words, but gets no scrap and uses
            // up no random numbers.
            if (letter === ' ') return '';
            const x = box.x + index * width;
            // The letter moves up or down by at most 8. Its scrap is 16 taller than the row's box
            // and moves along with it, so the letter stays on its paper.
            const y = box.y + (random() - 0.5) * 16;
            const dark = random() < 0.45;
            const face = faces[Math.floor(random() * faces.length)] as Face;
            const turn = (random() * 12 - 6).toFixed(1);
            // Scrap and letter share one group, so they tilt together about the middle of the
            // cell. The letter takes 74% of the cell's width, with 13% free on each side.
            return `<g transform="rotate(${turn} ${(x + width / 2).toFixed(0)} ${(y + box.height / 2).toFixed(0)})">${scrap(x + 1, y - 8, width - 2, box.height + 16, random, `fill="${dark ? ink : '#fffaf0'}"`)}
              <g fill="${dark ? '#fffaf0' : ink}">${cut(face, letter, { x: x + width * 0.13, y: y + 6, width: width * 0.74, height: box.height - 12 })}</g></g>`;
          })
          .join('');
      })
      .join('');
    return `${strips}${letters}<g transform="rotate(-1.5 400 960)">${scrap(30, 830, 740, 250, random, 'fill="#fffaf0"', 12)}${details({ ...sheet, paper }, 'special-elite', across(855, 205, 70))}</g>`;
  },
};

const giant: Design = {
  height: 1200,
  draw(sheet) {
    const title = filling('anton', shout(sheet.title), across(24, 930, 24), { gap: 0.035 });
    return `${title}${block(24, 990, 752, 6)}${details(sheet, 'anton', across(1010, 165, 24), { spacing: 0.02 })}`;
  },
};

const stencil: Design = {
  height: 1200,
  draw(sheet) {
    const { random, ink } = sheet;
    // Each stripe is a slanted quadrilateral 40 wide whose top lies 60 to the right of its foot.
    // They repeat every 80, so stripe and gap are equally wide, and fourteen of them reach past
    // both ends of the band.
    const hazard = (y: number): string =>
      `<g clip-path="inset(0)">${block(0, y, 800, 80)}${marks(14, (index) =>
        shape(
          pairs(index * 80 - 60, y + 80, index * 80 - 20, y + 80, index * 80 + 40, y, index * 80, y),
          `fill="${sheet.paper}"`,
        ),
      )}</g>`;
    // The square root spreads the specks evenly over the disc; without it they would crowd at the
    // centre. The angle goes up to 7, a little over a full turn of 6.28.
    const spray = marks(900, () => {
      const [x, y] = around(400, 480, Math.sqrt(random()) * 470, random() * 7);
      // The cube makes most specks small: a draw of 0.5 gives a radius of 0.75, and draws below
      // about 0.37 are dropped by `dot`. The limit of 90 keeps the centres below the upper band,
      // which ends at 80.
      return dot(x, Math.max(90, y), random() ** 3 * 6, `opacity="${(0.25 + random() * 0.5).toFixed(2)}"`);
    });
    // Drips run down from 780 to somewhere between 800 and 910, so they stop above the details,
    // which start at 930.
    const drips = marks(9, () => {
      const x = 60 + random() * 680;
      return stroke(pairs(x, 780, x, 800 + random() * 110), 7, `stroke="${ink}"`);
    });
    return `${spray}${hazard(0)}${filling('saira-stencil-one', shout(sheet.title), across(135, 660, 45), { gap: 0.07 })}${drips}
      ${details(sheet, 'saira-stencil-one', across(930, 170, 45))}${hazard(1120)}`;
  },
};

/** A line drawn twice by a hand that is not quite sure. */
const wobbly = (points: Point[], width: number, random: Chance, look: string): string =>
  marks(2, () =>
    stroke(
      points.map(([x, y]): Point => [x + (random() - 0.5) * 7, y + (random() - 0.5) * 7]),
      width,
      look,
    ),
  );

const scrawl: Design = {
  height: 1131,
  draw(sheet) {
    const { random } = sheet;
    const pen = `stroke="${sheet.ink}"`;
    // A step is a 21st of a turn, so the 22nd point comes back to the starting angle and the pen
    // closes the circle. The radius wavers between 92% and 108%, so that it looks drawn by hand.
    const circle = (x: number, y: number, radius: number, turns = 1): Point[] =>
      times(22 * turns, (step) => around(x, y, radius * (0.92 + random() * 0.16), (step * Math.PI) / 10.5));
    // A box of 230 by 200 with a line under its top strip, five knobs in that strip, and two
    // circles round one centre below. The larger circle goes round twice, like a scribble.
    const amp = (x: number, y: number): string =>
      [
        wobbly(pairs(x, y, x + 230, y, x + 230, y + 200, x, y + 200, x, y), 9, random, pen),
        wobbly(pairs(x, y + 48, x + 230, y + 48), 7, random, pen),
        marks(5, (knob) => wobbly(circle(x + 32 + knob * 41, y + 25, 9), 5, random, pen)),
        wobbly(circle(x + 115, y + 124, 58, 2), 7, random, pen),
        wobbly(circle(x + 115, y + 124, 20), 6, random, pen),
      ].join('');
    // Each point lies 2.513 radians, or two fifths of a turn, after the last. Joining them gives a
    // five-pointed star in one stroke, and the sixth point is back at the first. The start at
    // -1.57 points up.
    const star = (x: number, y: number, reach: number): string =>
      wobbly(
        times(6, (point) => around(x, y, reach, point * 2.513 - 1.57)),
        7,
        random,
        pen,
      );
    const bolts = marks(5, (index) => {
      const x = 330 + index * 88;
      const y = 90 + random() * 130;
      return wobbly(pairs(x, y, x + 34, y + 44, x + 8, y + 52, x + 48, y + 112), 8, random, pen);
    });
    // The accent line under the title is a zigzag: every other point lies 13 lower.
    return `${amp(50, 70)}${bolts}${star(712, 290, 46)}${star(90, 330, 26)}
      ${filling('permanent-marker', sheet.title, across(375, 440), { gap: 0.05 })}
      ${wobbly(
        times(9, (step): Point => [45 + step * 89, 852 + (step % 2) * 13]),
        9,
        random,
        `stroke="${sheet.accent}"`,
      )}
      ${details(sheet, 'permanent-marker', across(892, 208))}`;
  },
};

const tourlist: Design = {
  height: 1236,
  draw(sheet) {
    const { acts, title } = sheet;
    // The place, the day and the remaining facts are numbered like further acts, so the list has
    // at least three rows.
    const rows = [...acts, sheet.venue, sheet.day, [sheet.time, sheet.price, sheet.age].filter(Boolean).join('  ')];
    // All rows share a height of 745. Three acts make six rows of about 124 each, while more acts
    // make the rows closer together.
    const step = 745 / rows.length;
    const list = rows
      .map((row, index) => {
        const y = 450 + index * step;
        const number = String(index + 1).padStart(2, '0');
        return `${block(40, y, 720, 5)}${line('share-tech-mono', number, { x: 44, y: y + step * 0.5 + 14, width: 60 }, 44)}
          ${line('anton', shout(row), { x: 130, y: y + step * 0.5 + 42, width: 630 }, 100, { align: index % 2 ? 'end' : 'start' })}`;
      })
      .join('');
    // The closing rule falls at 450 + 745 = 1195 whatever the number of rows, which leaves a
    // margin above the sheet's end at 1236.
    return `${block(0, 0, 800, 420)}<g fill="${sheet.paper}">${filling('rubik-dirt', shout(title), across(45, 330), { gap: 0.06 })}</g>${list}${block(40, 450 + rows.length * step, 720, 5)}`;
  },
};

/** Roots, antlers or lightning: a branch that splits until it is thin. */
const branch = (
  x: number,
  y: number,
  angle: number,
  length: number,
  width: number,
  random: Chance,
  look: string,
): string => {
  // This ends the recursion. The width shrinks to 68% at each split, so a branch that starts at 24
  // is drawn for eight generations, 255 strokes in all. A lower limit or a slower shrink makes the
  // drawing grow very quickly.
  if (width < 1.3) return '';
  const [toX, toY] = around(x, y, length, angle);
  const next = (turn: number): string =>
    branch(
      toX,
      toY,
      angle + turn + (random() - 0.5) * 0.4,
      length * (0.72 + random() * 0.14),
      width * 0.68,
      random,
      look,
    );
  // The children start where this stroke ends and turn about 24 degrees to either side, with up to
  // 0.2 radians of chance added.
  return stroke(pairs(x, y, toX, toY), width, look) + next(-0.42) + next(0.42);
};

const blackletter: Design = {
  height: 1236,
  stock: [
    ['#16120f', '#f2e9d8', '#d33a2c'],
    ['#1b0f1c', '#f0c7d6', '#ff4f79'],
    ['#0d1613', '#cfe6c8', '#a7e163'],
  ],
  draw(sheet) {
    const look = `stroke="${sheet.ink}"`;
    // Only the left half is drawn. The matrix below maps x to 800 - x, so the same string,
    // mirrored about the middle of the sheet, gives an exactly symmetrical tree without new random
    // numbers.
    const half =
      branch(400, 800, -1.95, 150, 24, sheet.random, look) + branch(400, 800, -2.75, 105, 17, sheet.random, look);
    const x = 400 + (sheet.random() - 0.5) * 260;
    const y = 380 + sheet.random() * 120;
    // On about half of the sheets, a disc in the paper's colour covers part of the accent disc and
    // leaves a crescent.
    const shadow = sheet.random() < 0.5 ? dot(x + 95, y - 50, 215, `fill="${sheet.paper}"`) : '';
    return `${dot(x, y, 245, `fill="${sheet.accent}"`)}${shadow}${half}<g transform="matrix(-1 0 0 1 800 0)">${half}</g>
      ${block(0, 800, 800, 436, `fill="${sheet.paper}"`)}${filling('pirata-one', sheet.title, across(815, 200))}
      ${details(sheet, 'pirata-one', across(1045, 165), { align: 'middle', spacing: 0.03 })}`;
  },
};

const woodtype: Design = {
  height: 1236,
  stock: [
    ['#f0e6d2', '#201a15', '#c63d2a'],
    ['#ffd23f', '#1c1508', '#c4291d'],
    ['#ffc0cf', '#2a1218', '#c21f4a'],
  ],
  draw(sheet) {
    const { acts, title, accent, ink } = sheet;
    const faces: Face[] = ['anton', 'alfa-slab-one', 'bungee'];
    const lead = `fill="${accent}"`;
    // Ten points, alternately 22 and 9 from the centre, make a five-pointed star with its first
    // tip upwards.
    const star = (x: number): string =>
      shape(
        times(10, (point) => around(x, 88, point % 2 ? 9 : 22, (point * Math.PI) / 5 - Math.PI / 2)),
        lead,
      );
    // The acts share 370 of height. Two acts get 185 each and letters 165 tall; a single act would
    // get 350, so its letters are capped at 260.
    const room = 370 / acts.length;
    const bill = acts
      .map((act, index) => {
        // The seed shifts which face comes first, and neighbouring acts get different faces. It
        // has to be a whole number of zero or more, or the index finds no face.
        const face = faces[(index + sheet.seed) % faces.length] as Face;
        const y = 610 + index * room;
        return `<g fill="${index % 2 ? accent : ink}">${stretched(face, shout(act), { x: 60, y: y + 9, width: 680, height: Math.min(260, room - 20) })}</g>`;
      })
      .join('');
    // The acts already fill the bill above, so the venue takes their place in the details. The
    // emptied `venue` is then filtered out there and does not appear twice.
    return `<rect x="22" y="22" width="756" height="1192" fill="none" stroke="${ink}" stroke-width="12"/><rect x="40" y="40" width="720" height="1156" fill="none" stroke="${ink}" stroke-width="3"/>
      ${star(110)}${star(690)}${line('alfa-slab-one', 'ONE NIGHT ONLY', { x: 150, y: 106, width: 500 }, 50, { align: 'middle' })}${block(60, 128, 680, 6)}
      <g ${lead}>${filling('alfa-slab-one', shout(title), across(155, 410, 60), { gap: 0.08 })}</g>${block(60, 588, 680, 6)}${bill}
      ${block(60, 990, 680, 6)}${details({ ...sheet, acts: [shout(sheet.venue)], venue: '' }, 'alfa-slab-one', across(1008, 170, 60), { align: 'middle' })}`;
  },
};

const neon: Design = {
  height: 1131,
  stock: [
    ['#150b2e', '#ff71ce', '#5ef1ff'],
    ['#1a0d12', '#ffd23f', '#ff5c8a'],
    ['#071d24', '#7dffb3', '#ff9f5a'],
  ],
  draw(sheet) {
    // Draws the same lines four times, from a wide, faint glow to a thin white core. A width of 9
    // gives strokes of 45, 23.4, 9 and 2.7; the widest must come first, or it would veil the
    // others.
    const tube = (drawn: string, colour: string, width: number): string =>
      [
        [colour, width * 5, 0.13],
        [colour, width * 2.6, 0.25],
        [colour, width, 1],
        ['#fff', width * 0.3, 0.8],
      ]
        .map(
          ([light, thick, strength]) =>
            `<g fill="none" stroke="${light}" stroke-width="${thick}" opacity="${strength}">${drawn}</g>`,
        )
        .join('');
    // Odd rows shift left by 46, half of a brick and its joint. Ten columns still reach 874 there,
    // past the sheet's right edge.
    const bricks = marks(28, (row) =>
      marks(10, (column) => block(column * 92 - (row % 2) * 46, row * 42, 86, 36, 'fill="#fff" opacity=".035"')),
    );
    const arrow = '<path d="M120 90H600Q705 90 705 200V300M655 252L705 308L755 252"/>';
    return `${bricks}${tube(arrow, sheet.accent, 9)}
      ${tube(filling('righteous', sheet.title, across(335, 410, 60), { gap: 0.14 }), sheet.ink, 7)}
      <g fill="${sheet.accent}">${details(sheet, 'righteous', across(870, 205, 60), { align: 'middle' })}</g>`;
  },
};

const typewriter: Design = {
  height: 1131,
  stock: [
    ['#f6f0df', '#2a2622', '#b3452f'],
    ['#dcebf5', '#22272e', '#2f5fb3'],
    ['#f7dfe6', '#2e2226', '#b32f5c'],
  ],
  draw(sheet) {
    const { random, accent, ink } = sheet;
    // Three nearly equal circles, each thinner than the one inside it, broken by random dashes so
    // that the ring looks uneven.
    const stain = `<g opacity=".22" stroke="#7a4a20" fill="none">${marks(3, (index) => `<circle cx="640" cy="870" r="${96 + index * 3}" stroke-width="${8 - index * 2}" stroke-dasharray="${200 + random() * 150} ${20 + random() * 40}"/>`)}</g>`;
    const machine = `<g fill="none" stroke="${accent}" stroke-width="9"><rect x="60" y="70" width="210" height="250" rx="10"/><path d="M60 122H270"/><circle cx="165" cy="220" r="70"/><circle cx="165" cy="220" r="50"/><path d="M122 232Q144 208 165 232T208 232"/><circle cx="92" cy="97" r="8"/><circle cx="126" cy="97" r="8"/></g>`;
    const bubbles = marks(
      9,
      () =>
        `<circle cx="${320 + random() * 420}" cy="${70 + random() * 220}" r="${9 + random() * 32}" fill="none" stroke="${accent}" stroke-width="6"/>`,
    );
    return `${stain}${machine}${bubbles}${filling('special-elite', sheet.title, across(380, 320, 60), { gap: 0.16 })}
      ${stroke(
        pairs(60, 752, 740, 752),
        5,
        `stroke="${ink}" stroke-dasharray="2 14"`,
      )}${details(sheet, 'special-elite', across(790, 280, 60))}`;
  },
};

const grid: Design = {
  height: 1131,
  draw(sheet) {
    const { random, accent, ink, paper } = sheet;
    // The last word of the day is its number: "Fri Jan 8" gives "8", which is set large in the
    // paper block below.
    const number = sheet.day.split(' ').at(-1) ?? '';
    const cells = marks(64, (index) => {
      const x = 40 + (index % 8) * 90;
      const y = 40 + Math.floor(index / 8) * 90;
      // Listing colours twice sets the odds: ink and paper two in five each, accent one in five.
      // Each cell makes one draw for its colour and one for its form.
      const fill = [ink, ink, paper, accent, paper][Math.floor(random() * 5)] as string;
      return random() < 0.5 ? block(x, y, 90, 90, `fill="${fill}"`) : dot(x + 45, y + 45, 45, `fill="${fill}"`);
    });
    // The paper block covers the lower left five by five cells exactly, from 40 to 490 across and
    // 310 to 760 down, which clears room for the number.
    return `${cells}${block(40, 310, 450, 450, `fill="${paper}"`)}${heavier(sheet, stretched('syncopate', number, { x: 70, y: 350, width: 380, height: 370 }), 36)}
      ${heavier(sheet, filling('syncopate', shout(sheet.title), across(795, 125, 44), { spacing: 0.06, gap: 0.3 }))}${details(sheet, 'share-tech-mono', across(945, 160))}`;
  },
};

const psych: Design = {
  height: 1200,
  stock: [
    ['#ff7a1a', '#4b0f6b', '#ffe14d'],
    ['#f04f9a', '#0b3d91', '#c8ff5a'],
    ['#2fb58c', '#7a0f2e', '#ffd23f'],
  ],
  draw(sheet) {
    /** Letters swell in the middle of the sheet and lean like smoke. */
    const smoke = ([x, y]: Point): Point => {
      // `high` runs from 0 at y 60 to 1 at y 860. The width is 72% at both ends and full halfway,
      // at y 460; the sines then sway points by up to 34 sideways and 42 up or down.
      const high = (y - 60) / 800;
      const waist = 0.72 + 0.28 * Math.sin(high * Math.PI);
      return [400 + (x - 400) * waist + 34 * Math.sin(high * 7), y + 42 * Math.sin((x / 800) * Math.PI * 2 + high * 2)];
    };
    // The largest shape comes first and each later one, 44 smaller, covers its middle, so only
    // bands remain visible. `index * 0.5` shifts the five lobes a little from band to band, which
    // makes the halo swirl.
    const halo = marks(11, (index) => {
      const edge = times(72, (step): Point => {
        const angle = (step * Math.PI) / 36;
        const reach = 560 - index * 44 + 34 * Math.sin(angle * 5 + index * 0.5);
        return around(400, 470, reach, angle);
      });
      return shape(edge, `fill="${index % 2 ? sheet.accent : sheet.ink}"`);
    });
    // The same lettering is used twice: with a thick outline in the paper's colour, then plain in
    // ink on top. Both copies must match exactly for the rim to be even.
    const title = filling('righteous', shout(sheet.title), across(140, 640, 70), { gap: 0.04, bend: smoke });
    return `${halo}<g stroke="${sheet.paper}" stroke-width="26">${title}</g><g fill="${sheet.ink}">${title}</g>
      ${block(0, 985, 800, 215, `fill="${sheet.ink}"`)}<g fill="${sheet.accent}">${details(sheet, 'righteous', across(1005, 175), { align: 'middle' })}</g>`;
  },
};

export const lettered = {
  cutup,
  giant,
  stencil,
  scrawl,
  tourlist,
  blackletter,
  woodtype,
  neon,
  typewriter,
  grid,
  psych,
};
