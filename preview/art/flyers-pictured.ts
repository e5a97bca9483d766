/** Flyer designs that consist mainly of a picture. */
import {
  around,
  block,
  dot,
  hills,
  marks,
  oval,
  pairs,
  ring,
  shape,
  stroke,
  through,
  times,
  turned,
} from './drawing.ts';
import { across, type Design, details, heavier, type Sheet, shout } from './flyer-sheet.ts';
import { type Box, filling, type Point, stretched } from './letters.ts';

/** A picture in dots: bigger where `shade` is nearer to 1. */
const dots = (box: Box, pitch: number, shade: (x: number, y: number) => number, angle = 0.4): string => {
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  // Half the box's diagonal, counted in grid steps, so that the turned grid still covers the
  // corners. For 800 by 800 and a pitch of 17 it is about 33.3, which makes 67 rows and columns.
  const reach = Math.hypot(box.width, box.height) / 2 / pitch;
  const middleX = box.x + box.width / 2;
  const middleY = box.y + box.height / 2;
  return marks(reach * 2, (row) =>
    marks(reach * 2, (column) => {
      // `u` and `v` are distances from the middle of the box along the turned grid; the next two
      // lines rotate them into sheet coordinates.
      const u = (column - reach) * pitch;
      const v = (row - reach) * pitch;
      const x = middleX + u * cos - v * sin;
      const y = middleY + u * sin + v * cos;
      // The grid is larger than the box, so points outside are dropped before `shade` is asked
      // about them.
      if (x < box.x || y < box.y || x > box.x + box.width || y > box.y + box.height) return '';
      // The root makes the area of a dot, not its radius, follow the shade. Clamping comes first
      // because the root of a negative number is NaN. At full shade the radius is 0.68 of the
      // pitch, so neighbours merge into solid ink.
      return dot(x, y, Math.sqrt(Math.max(0, Math.min(1, shade(x, y)))) * pitch * 0.68);
    }),
  );
};

const halftone: Design = {
  height: 1200,
  draw(sheet) {
    const land = hills(sheet.random);
    const moonX = 250 + sheet.random() * 300;
    const moonY = 300 + sheet.random() * 90;
    const moon = 170 + sheet.random() * 60;
    const shade = (x: number, y: number): number => {
      // Below y 560 the sea is made of wavy bands that darken towards the bottom, as the squared
      // sine is scaled by `y / 800`.
      const sea = y > 560 ? 0.35 + 0.6 * Math.sin(y / 17 + Math.sin(x / 60 + y / 90) * 2) ** 2 * (y / 800) : 0;
      const distance = Math.hypot(x - moonX, y - moonY) / moon;
      // Inside the moon the shade is 0.15 at the centre, and the cube keeps it light until near
      // the rim. `land` adds uneven patches.
      const lit = distance < 1 ? 0.15 + 0.85 * distance ** 3 * (0.6 + 0.5 * land(x / 90, y / 90)) : 0;
      // The darkest of the three wins. The sky counts only above the sea and outside the moon: it
      // is 0.34 at the moon's rim and fades to nothing about three radii away.
      return Math.max(sea, lit, distance >= 1 && y <= 560 ? 0.5 - distance * 0.16 : 0);
    };
    return `${dots(across(0, 800, 0), 17, shade)}
      ${filling('anton', shout(sheet.title), across(830, 180))}
      ${details(sheet, 'anton', across(1028, 155), { spacing: 0.02 })}`;
  },
};

const sunburst: Design = {
  height: 1131,
  draw(sheet) {
    const x = 400;
    const y = 470;
    // Each ray fills half of its 22nd of the circle, so rays and gaps are equally wide. A reach of
    // 1200 passes the farthest corner, which is about 773 away.
    const rays = marks(22, (index) => {
      const [from, to] = [index, index + 0.5].map((turn) => (turn * Math.PI) / 11) as [number, number];
      return shape([[x, y], around(x, y, 1200, from), around(x, y, 1200, to)]);
    });
    return `${rays}${dot(x, y, 330, `fill="${sheet.paper}"`)}${ring(x, y, 318, 9, `stroke="${sheet.ink}"`)}${ring(x, y, 298, 3, `stroke="${sheet.ink}"`)}
      ${filling('bungee', shout(sheet.title), across(320, 300, 165))}
      ${block(0, 900, 800, 231, `fill="${sheet.ink}"`)}
      <g fill="${sheet.paper}">${details(sheet, 'anton', across(925, 185), { align: 'middle', spacing: 0.03 })}</g>`;
  },
};

const ridges: Design = {
  height: 1200,
  draw(sheet) {
    const land = hills(sheet.random);
    const peaks = times(3, () => ({ x: 200 + sheet.random() * 400, width: 50 + sheet.random() * 70 }));
    // Lines go from the back at y 190 to the front at y 846. Each is filled with the paper's
    // colour, so a nearer ridge hides those behind it; in reverse order the picture would fall
    // apart.
    const lines = marks(42, (row) => {
      const y = 190 + row * 16;
      const points = times(101, (step): Point => {
        const x = step * 8;
        // Each peak adds a bell curve: 1 at its middle and about 0.37 one `width` to the side.
        // Where peaks overlap, the line rises higher.
        const rise = peaks.reduce((sum, peak) => sum + Math.exp(-(((x - peak.x) / peak.width) ** 2)), 0);
        // The rise is subtracted because y grows downwards. Two new random numbers per point make
        // the line jagged even on the smooth hills.
        return [x, y - rise * 95 * land(x / 37, row * 1.7) * (0.6 + sheet.random() * 0.5) - 3 * sheet.random()];
      });
      return `<path d="${through(points)}" fill="${sheet.paper}" stroke="${sheet.ink}" stroke-width="4.5"/>`;
    });
    return `${lines}${block(0, 880, 800, 320, `fill="${sheet.paper}"`)}
      ${heavier(sheet, filling('syncopate', shout(sheet.title), across(905, 110, 44), { spacing: 0.06, gap: 0.3 }))}
      ${details(sheet, 'share-tech-mono', across(1035, 145))}`;
  },
};

const squares: Design = {
  height: 1200,
  draw(sheet) {
    // The turn stays below 9 degrees so that each square, at 87% of the last, still fits inside
    // it: at 9 degrees it would need 99.5% of the side.
    const turn = 5 + sheet.random() * 4;
    const nest = marks(17, (index) => {
      // The sides shrink from 690 to 600, 522 and so on, to about 74 for the last. Inner squares
      // must come later, as they are painted over the outer ones.
      const side = 690 * 0.87 ** index;
      return block(
        400 - side / 2,
        400 - side / 2,
        side,
        side,
        `fill="${index % 2 ? sheet.paper : sheet.ink}" transform="rotate(${(index * turn).toFixed(1)} 400 400)"`,
      );
    });
    return `${nest}${filling('righteous', shout(sheet.title), across(800, 205))}
      ${details(sheet, 'righteous', across(1025, 150))}`;
  },
};

const rings: Design = {
  height: 1200,
  draw(sheet) {
    const centres: Point[] = pairs(300 + sheet.random() * 60, 330, 450 + sheet.random() * 60, 560);
    // Both centres get the same 34 rings, 9 thick and 22 apart, with radii from 14 to 740. The
    // pattern comes from the two sets crossing.
    const waves = centres
      .map(([x, y]) => marks(34, (index) => ring(x, y, 14 + index * 22, 9, `stroke="${sheet.ink}"`)))
      .join('');
    return `${waves}${block(0, 820, 800, 380, `fill="${sheet.ink}"`)}
      <g fill="${sheet.paper}">${filling('anton', shout(sheet.title), across(855, 175))}
      ${details(sheet, 'special-elite', across(1045, 135))}</g>`;
  },
};

const moire: Design = {
  height: 1131,
  draw(sheet) {
    const bend = 60 + sheet.random() * 70;
    // The lines start and end well outside the sheet, so that turning the group leaves no empty
    // corners. A `pull` of 0 gives straight lines; the crossing of a bent and a straight grating
    // makes the shimmer.
    const grating = (angle: number, pull: number): string =>
      `<g transform="rotate(${angle} 400 500)">${marks(75, (index) => {
        const x = -300 + index * 19;
        return stroke(
          times(30, (step): Point => [x + pull * Math.sin(step / 5 + index / 22), -300 + step * 55]),
          8,
          `stroke="${sheet.ink}"`,
        );
      })}</g>`;
    return `${grating(4, bend)}${grating(-7, 0)}
      ${block(90, 90, 620, 380, `fill="${sheet.paper}"`)}${heavier(sheet, filling('syncopate', shout(sheet.title), across(130, 300, 124), { spacing: 0.06, gap: 0.3 }))}
      ${block(90, 860, 620, 190, `fill="${sheet.paper}"`)}${details(sheet, 'share-tech-mono', across(876, 158, 120))}`;
  },
};

const checker: Design = {
  height: 1131,
  draw(sheet) {
    const x = 400 + (sheet.random() - 0.5) * 160;
    const y = 400;
    const reach = 360;
    // Pushes points away from the centre like a lens. At a quarter of the reach, 90 away, a point
    // moves to about 168. At the rim the factor is 1, so the lens meets the flat board without a
    // step.
    const swell = ([px, py]: Point): Point => {
      const distance = Math.hypot(px - x, py - y) / reach;
      if (distance >= 1) return [px, py];
      // At the very centre the distance is 0, and `|| 1` avoids dividing zero by zero, which would
      // give NaN.
      const pull = distance ** 0.55 / (distance || 1);
      return [x + (px - x) * pull, y + (py - y) * pull];
    };
    const cell = 58;
    const board = marks(15, (row) =>
      marks(15, (column) => {
        // Only every other square is drawn; the paper shows through for the rest.
        if ((row + column) % 2) return '';
        const left = column * cell - 20;
        const top = row * cell - 15;
        // Four points per side instead of just the corners, as a side can only bend where it has
        // points. Step 6 is side 1, halfway along: the spot (1, 0.5) of the square.
        const edge = times(16, (step): Point => {
          const along = (step % 4) / 4;
          const side = Math.floor(step / 4);
          // Lists the spot this far along each of the four sides, going round the square, and
          // picks the one for the current side.
          const [u, v] = pairs(along, 0, 1, along, 1 - along, 1, 0, 1 - along)[side] as Point;
          return swell([left + u * cell, top + v * cell]);
        });
        return shape(edge);
      }),
    );
    return `${board}${block(0, 765, 800, 366, `fill="${sheet.paper}"`)}${block(0, 765, 800, 12)}
      ${filling('bangers', shout(sheet.title), across(803, 135, 36))}
      ${details(sheet, 'bangers', across(952, 165, 36), { spacing: 0.03 })}`;
  },
};

const collage: Design = {
  height: 1131,
  stock: [
    ['#f4e7cf', '#1d2a44', '#e4572e'],
    ['#fbd9d3', '#2b1b3d', '#1f9e8f'],
    ['#dfe9d8', '#24211f', '#f2a007'],
  ],
  draw(sheet) {
    const inks = [sheet.ink, sheet.accent, '#f2b632', '#5b8def', '#ffffff'];
    const cut = (index: number): string => {
      const column = index % 4;
      const row = Math.floor(index / 4);
      const x = 40 + column * 180;
      const y = 40 + row * 180;
      const side = 180;
      // The same `shift` means the same colour within a tile. The shifts used are 0 to 3 and there
      // are five inks, so a shape never takes the same entry as its background at shift 0.
      const fill = (shift: number): string => `fill="${inks[(index * 2 + row + shift + sheet.seed) % inks.length]}"`;
      const kind = Math.floor(sheet.random() * 6);
      const turn = Math.floor(sheet.random() * 4) * 90;
      // All six patterns are built and one is used. Building them draws no random numbers, so the
      // unused ones do not affect the tiles that follow.
      const shapes = [
        dot(x + 90, y + 90, 78, fill(1)) + dot(x + 90, y + 90, 34, fill(3)),
        `<path d="M${x} ${y}h${side}a${side} ${side} 0 0 1 -${side} ${side}Z" ${fill(1)}/>`,
        shape(pairs(x, y, x + side, y, x, y + side), fill(2)),
        marks(5, (bar) => block(x, y + bar * 37, side, 19, fill(1))),
        `<path d="M${x} ${y + 90}a90 90 0 0 1 180 0Z" ${fill(1)}/><path d="M${x} ${y + 180}a90 90 0 0 1 180 0Z" ${fill(2)}/>`,
        marks(16, (spot) => dot(x + 25 + (spot % 4) * 43, y + 25 + Math.floor(spot / 4) * 43, 13, fill(2))),
      ];
      // The background stays still while the pattern turns by quarter turns about the tile's
      // middle, so its corners stay within the tile.
      return `${block(x, y, side, side, fill(0))}<g transform="rotate(${turn} ${x + 90} ${y + 90})">${shapes[kind]}</g>`;
    };
    return `${marks(16, cut)}${filling('instrument-serif', sheet.title, across(790, 150))}
      ${details(sheet, 'instrument-serif', across(955, 155))}`;
  },
};

const over = 'style="mix-blend-mode:multiply"';

/** What floats over the hills, in two inks that mix where they meet. */
const floating: ((sheet: Sheet) => string)[] = [
  ({ ink, accent }) => {
    // Nine petals, 40 degrees apart. Each oval is turned by the same angle at which it sits, so
    // its long side points away from the flower's middle.
    const petals = marks(9, (index) => {
      const angle = (index * Math.PI * 2) / 9;
      const [x, y] = around(520, 300, 150, angle).map(Math.round) as Point;
      const turn = Math.round((angle * 180) / Math.PI);
      return oval(x, y, 105, 46, `${turned(turn, x, y)} fill="${accent}" ${over}`);
    });
    return `${dot(300, 330, 215, `fill="${ink}" ${over}`)}${petals}${dot(520, 300, 62, `fill="${ink}" ${over}`)}`;
  },
  ({ ink, accent }) =>
    marks(5, (index) => {
      // The five balloons stand 125 apart, alternately high and low. At 196 wide they overlap, and
      // the two inks mix there.
      const x = 150 + index * 125;
      const y = 250 + (index % 2) * 120;
      const colour = index % 2 ? ink : accent;
      return `${oval(x, y, 98, 122, `fill="${colour}" ${over}`)}<path d="M${x} ${y + 122}q-24 90 10 180t-6 190" fill="none" stroke="${ink}" stroke-width="4"/>`;
    }),
  ({ ink, accent }) =>
    `${dot(560, 230, 150, `fill="${accent}" ${over}`)}${marks(3, (index) => {
      const x = 90 + index * 170;
      const y = 250 + index * 120;
      const colour = index % 2 ? accent : ink;
      return `<path d="M${x} ${y}q150 -150 300 0q-150 150 -300 0l-80 -75v150z" fill="${colour}" ${over}/>${dot(x + 235, y - 22, 13, 'fill="#fbf4e4"')}`;
    })}`,
];

const riso: Design = {
  height: 1170,
  stock: [
    ['#fbf4e4', '#2a52be', '#ff4f79'],
    ['#fbf4e4', '#00796b', '#ff7a1a'],
    ['#fbf4e4', '#5b2a86', '#ffc21a'],
  ],
  draw(sheet) {
    const land = hills(sheet.random);
    // The ridge has a point every 20 across the sheet and is closed along y 830. `base` is also
    // passed to `land`, so the two ranges get different outlines from the same hills.
    const range = (base: number, height: number, look: string): string =>
      shape(
        [[0, 830], ...times(41, (step): Point => [step * 20, base - land(step / 5, base) * height]), [800, 830]],
        look,
      );
    // Drawn once in each ink, the second time 6 further right and down, like two printing plates
    // that do not quite line up.
    const title = (shift: number, fill: string): string =>
      `<g fill="${fill}" ${over}>${filling('righteous', shout(sheet.title), { x: 40 + shift, y: 845 + shift, width: 716, height: 140 })}</g>`;
    // The first letter of the title chooses the motif, so a title keeps it whatever the seed: "A"
    // has code 65, and 65 % 3 = 2 gives the third.
    const motif = floating[sheet.title.charCodeAt(0) % floating.length]?.(sheet);
    return `${motif}${range(760, 300, `fill="${sheet.accent}" ${over}`)}${range(820, 230, `fill="${sheet.ink}" ${over}`)}
      ${title(0, sheet.accent)}${title(6, sheet.ink)}
      ${details(sheet, 'righteous', across(1005, 142))}`;
  },
};

const eye: Design = {
  height: 1236,
  draw(sheet) {
    const x = 400;
    const y = 560;
    // Forty lashes, 9 degrees apart, in widths of 5, 10, 15 and 20 in turn. They run off the
    // sheet, and the lid, drawn afterwards, covers any inner ends within it.
    const lashes = marks(40, (index) => {
      const angle = (index * Math.PI) / 20;
      const [near, far] = [330, 900].map((radius) => around(x, y, radius, angle)) as [Point, Point];
      return stroke([near, far], 5 + (index % 4) * 5, `stroke="${sheet.ink}"`);
    });
    // A quadratic curve rises only half as far as its control point, so the lid opens 165 above
    // and below the middle. That just holds the disc of radius 158 drawn inside it.
    const lid = `M70 ${y}Q400 ${y - 330} 730 ${y}Q400 ${y + 330} 70 ${y}Z`;
    // The strokes run from 62 out to between 115 and 150, so they stay clear of the pupil at 58
    // and inside the disc at 158.
    const iris = marks(90, (index) => {
      const angle = (index * Math.PI) / 45 + sheet.random() * 0.05;
      return stroke(
        [around(x, y, 62, angle), around(x, y, 115 + sheet.random() * 35, angle)],
        4,
        `stroke="${sheet.paper}"`,
      );
    });
    return `${lashes}<path d="${lid}" fill="${sheet.paper}" stroke="${sheet.ink}" stroke-width="20"/>
      ${dot(x, y, 158)}${iris}${dot(x, y, 58)}${dot(x + 34, y - 40, 22, `fill="${sheet.paper}"`)}
      ${block(0, 0, 800, 235, `fill="${sheet.ink}"`)}<g fill="${sheet.paper}">${filling('pirata-one', sheet.title, across(38, 160))}</g>
      ${block(0, 1040, 800, 196, `fill="${sheet.ink}"`)}<g fill="${sheet.paper}">${details(sheet, 'special-elite', across(1060, 156), { align: 'middle' })}</g>`;
  },
};

const contours: Design = {
  height: 1131,
  draw(sheet) {
    const land = hills(sheet.random);
    const cell = 10;
    // Heights are scaled so that each whole number is one contour level; a factor above 26 would
    // draw more lines, closer together.
    const height = (column: number, row: number): number => land((column * cell) / 130, (row * cell) / 130) * 26;
    let paths = '';
    // Each square of the map draws the pieces of contour that cross it.
    for (let row = 0; row < 80; row++)
      for (let column = 0; column < 80; column++) {
        const corners = [
          height(column, row),
          height(column + 1, row),
          height(column + 1, row + 1),
          height(column, row + 1),
        ] as const;
        // The spots go round in the same order as `corners`, so `side` stands for the same edge in
        // both lists.
        const spots: Point[] = pairs(0, 0, 1, 0, 1, 1, 0, 1);
        // Starts at the first whole level at or above the lowest corner. A square that lies
        // between two levels skips the loop.
        for (let level = Math.ceil(Math.min(...corners)); level <= Math.max(...corners); level++) {
          const crossings = spots.flatMap((spot, side): Point[] => {
            const from = corners[side] as number;
            const to = corners[(side + 1) % 4] as number;
            // The comparisons bind more tightly than `===`: if both ends lie on the same side of
            // the level, it does not cross this edge. Past this check the ends differ, so the
            // division below cannot be by zero.
            if (from < level === to < level) return [];
            const next = spots[(side + 1) % 4] as Point;
            // Finds the crossing by straight interpolation: from 3.2 to 4.2, level 4 lies 0.8 of
            // the way along. Neighbouring squares share the edge and its heights, so their pieces
            // meet.
            const along = (level - from) / (to - from);
            return [
              [
                (column + spot[0] + (next[0] - spot[0]) * along) * cell,
                (row + spot[1] + (next[1] - spot[1]) * along) * cell,
              ],
            ];
          });
          if (crossings.length > 1) paths += through(crossings.slice(0, 2));
        }
      }
    return `<path d="${paths}" fill="none" stroke="${sheet.ink}" stroke-width="3.4"/>${block(0, 800, 800, 331, `fill="${sheet.paper}"`)}
      ${filling('instrument-serif', sheet.title, across(830, 125))}
      ${details(sheet, 'instrument-serif', across(970, 140))}`;
  },
};

const deco: Design = {
  height: 1236,
  stock: [
    ['#14202b', '#e8c37a', '#e8c37a'],
    ['#2a1220', '#f0c9a0', '#f0c9a0'],
    ['#10261f', '#d9d08a', '#d9d08a'],
  ],
  draw(sheet) {
    // Six rings with radii from 26 to 101, alternately thick and thin, which fit on the paper disc
    // of 108 behind them.
    const fan = (x: number, y: number): string =>
      marks(6, (index) => ring(x, y, 26 + index * 15, index % 2 ? 3 : 7, `stroke="${sheet.ink}"`));
    // Each disc covers parts of the scales drawn before it, which gives the overlap. Odd rows
    // shift by 57, half of the spacing.
    const scales = marks(9, (row) =>
      marks(8, (column) => {
        const x = column * 114 - (row % 2) * 57 + 30;
        const y = 700 - row * 76;
        return `${dot(x, y, 108, `fill="${sheet.paper}"`)}${fan(x, y)}`;
      }),
    );
    // The matrix turns the pattern over, mapping y to 760 - y, so the first row ends up at the top
    // with its centres at y 60.
    return `<g transform="matrix(1 0 0 -1 0 760)">${scales}</g>${block(0, 740, 800, 496, `fill="${sheet.paper}"`)}
      ${marks(3, (index) => block(40, 752 + index * 12, 720, 4))}${filling('instrument-serif', sheet.title, across(820, 190, 70))}
      ${details(sheet, 'syncopate', across(1045, 130, 70), { align: 'middle' })}${marks(3, (index) => block(40, 1188 + index * 12, 720, 4))}`;
  },
};

const tunnel: Design = {
  height: 1200,
  draw(sheet) {
    const words = shout(sheet.title);
    // Each frame is 70% of the last: 800 by 820, then 560 by 574 and so on. The small shifts by
    // `index` move the far end of the tunnel right and up.
    const frames = marks(9, (index) => {
      const side = 800 * 0.7 ** index;
      const high = 820 * 0.7 ** index;
      const x = (800 - side) / 2 + index * 7;
      const y = (820 - high) / 2 - index * 6;
      // Paper and ink swap on every second frame, so each stands out against the one around it.
      const [paper, ink] = index % 2 ? [sheet.ink, sheet.paper] : [sheet.paper, sheet.ink];
      // The words keep to the outer 13.5% of the height at the top and bottom. The next frame
      // begins about 15% in, so it does not cover them.
      return `${block(x, y, side, high, `fill="${paper}"`)}<g fill="${ink}">${stretched('anton', words, { x: x + side * 0.04, y: y + high * 0.02, width: side * 0.92, height: high * 0.115 })}
        ${stretched('anton', words, { x: x + side * 0.04, y: y + high * 0.865, width: side * 0.92, height: high * 0.115 })}</g>`;
    });
    return `${frames}${block(0, 820, 800, 380, `fill="${sheet.ink}"`)}
      <g fill="${sheet.paper}">${filling('anton', words, across(860, 180))}${details(sheet, 'anton', across(1062, 115), { spacing: 0.03 })}</g>`;
  },
};

export const pictured = {
  halftone,
  sunburst,
  ridges,
  squares,
  rings,
  moire,
  checker,
  collage,
  riso,
  eye,
  contours,
  deco,
  tunnel,
};
