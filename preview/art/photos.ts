/** Photographs of shows and of people, drawn by code: lights, haze, and everyone in front of it as a shadow. */
import {
  around,
  between,
  block,
  type Chance,
  chance,
  dot,
  marks,
  oval,
  pairs,
  shape,
  stroke,
  times,
} from './drawing.ts';
import { drummer, type Holds, limb, person } from './figures.ts';

export type Shot = 'stage' | 'singer' | 'crowd' | 'drummer' | 'hands' | 'portrait' | 'room';

export interface PhotoOrder {
  shot: Shot;
  seed: number;
  width: number;
  height: number;
}

/** Deep shadow, haze, and two colours of light. */
type Mood = [shadow: string, haze: string, warm: string, cold: string];

/**
 * The seed's remainder by the length of this list picks the mood, so seed 8 takes entry 2. Adding
 * or moving an entry recolours existing seeds.
 */
const moods: Mood[] = [
  ['#0d0714', '#5a1f6e', '#ff4fa0', '#4d7dff'],
  ['#120804', '#8a3a12', '#ffb347', '#ff5a36'],
  ['#04100f', '#0f5a58', '#4fe0c8', '#c8ff7a'],
  ['#0b0b0d', '#55555c', '#f4f1ea', '#b9bcc6'],
  ['#10060a', '#7a1226', '#ff3b4e', '#ffb08a'],
  ['#050a18', '#1d3f8c', '#63a4ff', '#e9d9ff'],
];

/**
 * What a shot passes on to its helpers. They all draw from the one random source, so adding,
 * removing or reordering a draw changes what the later ones receive.
 */
interface Lit {
  width: number;
  height: number;
  mood: Mood;
  random: Chance;
}

/* ---- Light ---- */

const glow = (x: number, y: number, reach: number, colour: string, strength: number, id: string): string =>
  `<radialGradient id="${id}"><stop offset="0" stop-color="${colour}" stop-opacity="${strength}"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></radialGradient>${dot(x, y, reach, `fill="url(#${id})" style="mix-blend-mode:screen"`)}`;

/** Lamps above the stage, each with its beam in the haze. */
const lights = ({ width, height, mood: [, haze, warm, cold], random }: Lit, floor: number): string => {
  // Five to eight lamps, set a seventh of the width apart whatever their number: index 0 hangs
  // near 0.07 of the width, index 4 near 0.64.
  const lamps = times(5 + Math.floor(random() * 4), (index) => ({
    x: width * ((index + 0.5) / 7 + between(random, -0.05, 0.05)),
    y: height * between(random, 0.02, 0.13),
    aim: width * between(random, 0.15, 0.85),
    colour: random() < 0.6 ? warm : cold,
    spread: width * between(random, 0.05, 0.13),
  }));
  // Each beam is 14 units wide at its lamp and twice its spread at the floor, fading to nothing on
  // the way down. The index keeps the gradient ids apart within one picture.
  const beams = lamps
    .map(({ x, y, aim, colour, spread }, index) => {
      const id = `beam${index}`;
      return `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="${colour}" stop-opacity=".62"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></linearGradient>
        ${shape(
          pairs(x - 7, y, x + 7, y, aim + spread, floor, aim - spread, floor),
          `fill="url(#${id})" style="mix-blend-mode:screen"`,
        )}`;
    })
    .join('');
  const bulbs = lamps
    .map(
      ({ x, y, colour }, index) =>
        `${glow(x, y, width * 0.055, colour, 0.9, `bulb${index}`)}${dot(x, y, width * 0.006, 'fill="#fff"')}`,
    )
    .join('');
  // Painted from back to front. The bulbs stay outside the blurred group, so their white cores
  // remain sharp while the beams melt into the haze. The filter named soft is defined by
  // drawPhoto.
  return `${glow(width * between(random, 0.3, 0.7), height * 0.5, width * 0.62, haze, 0.95, 'haze')}
    ${glow(width * between(random, 0.2, 0.8), height * 0.45, width * 0.32, warm, 0.5, 'warm')}
    <g filter="url(#soft)">${beams}</g>${bulbs}`;
};

/** Heads and raised hands between the camera and the stage. */
const audience = ({ width, height, random }: Lit, rows: number, size: number): string =>
  marks(rows, (row) => {
    // Rows run from far to near, each growing by 35 percent of the base size, so nearer people are
    // larger and cover those behind.
    const head = size * (1 + row * 0.35);
    // The last row has its heads about the bottom edge, and each row before it sits 0.9 of a size
    // higher: with five rows the farthest is 3.6 sizes up.
    const y = height - size * (rows - row) * 0.9 + size * 0.9;
    // People stand 1.9 heads apart; the extra two carry the row past the right edge despite the
    // sideways scatter.
    return marks(width / (head * 1.9) + 2, (index) => {
      const x = index * head * 1.9 + between(random, -0.4, 0.4) * head;
      const top = y + between(random, -0.5, 0.5) * head;
      const hand =
        random() < 0.16
          ? limb(
              pairs(x + head * 0.7, top + head, x + head * 0.95, top - head * 1.6, x + head * 0.8, top - head * 2.7),
              head * 0.42,
            ) + dot(x + head * 0.8, top - head * 2.9, head * 0.3)
          : '';
      // The phone has a fill of its own, so the colour of the surrounding group does not reach it
      // and it still shines among the shadows.
      const phone =
        random() < 0.04
          ? `<rect x="${x - head * 0.3}" y="${top - head * 2}" width="${head * 0.4}" height="${head * 0.7}" rx="2" fill="#dfe9ff" opacity=".85"/>`
          : '';
      // The shoulders start 0.6 of a head below the middle of the head, just inside its radius of
      // 0.62, so the two join without a gap.
      return `${dot(x, top, head * 0.62)}${oval(x, top + head * 1.75, head * 1.18, head * 1.15)}${hand}${phone}`;
    });
  });

/* ---- Shots ---- */

/**
 * Shadows with a thin edge of light, as lamps behind people draw it. Blurring a shadow and sharpening it
 * again rounds its joints like flesh and cloth.
 */
const backlit = ([shadow, , warm]: Mood, figures: string, edge = 2.5): string => {
  // The id comes from the edge, 2.5 giving cloth25. Calls with the same edge in one picture repeat
  // an identical filter, while different edges need different ids to keep their own blur.
  const id = `cloth${edge * 10}`;
  // The table turns blurred opacity below a third into nothing and above two thirds into solid,
  // with a short ramp between. The same figures are then painted twice: first in the warm light,
  // moved right and up by the edge, then in shadow on top, which leaves a rim on the upper right.
  return `<filter id="${id}" x="-10%" y="-10%" width="120%" height="120%" color-interpolation-filters="sRGB"><feGaussianBlur stdDeviation="${edge * 1.7}"/><feComponentTransfer><feFuncA type="table" tableValues="0 0 0 .5 1 1 1"/></feComponentTransfer></filter>
    <g filter="url(#${id})" fill="${warm}" color="${warm}" opacity=".85" transform="translate(${edge} ${-edge})">${figures}</g><g filter="url(#${id})" fill="${shadow}" color="${shadow}">${figures}</g>`;
};

/**
 * Each shot returns its marks from back to front, without the svg frame. Figures are often made
 * before the lights are, so the order of random draws is not the order of painting.
 */
const shots: Record<Shot, (lit: Lit) => string> = {
  stage(lit) {
    const { width, height, mood, random } = lit;
    const floor = height * 0.8;
    const tall = height * between(random, 0.4, 0.5);
    const roles: Holds[] = ['guitar', 'mic', 'bass', 'keys', 'horn', 'guitar'];
    // Three or four players, starting at 0.2 of the width and 0.19 apart. The role moves on from
    // the index by up to two places: the first player gets guitar, mic or bass, the fourth keys,
    // horn or guitar.
    const band = times(3 + Math.floor(random() * 2), (index) =>
      person(
        width * (0.2 + index * 0.19 + between(random, -0.02, 0.02)),
        floor + between(random, 0, 12),
        tall * between(random, 0.92, 1.06),
        roles[(index + Math.floor(random() * 3)) % roles.length] as Holds,
        random,
      ),
    ).join('');
    const boxes = marks(4, (index) =>
      block(width * (0.08 + index * 0.24), floor - height * 0.16, width * 0.09, height * 0.16),
    );
    // Boxes and drummer come before the floor and the band, and are slightly transparent, so they
    // recede. The audience comes last, almost black, because it is nearest to the camera.
    return `${lights(lit, floor)}<g opacity=".7" fill="${mood[0]}" color="${mood[0]}">${boxes}${drummer(width * 0.5, floor - height * 0.04, tall * 0.85, random)}</g>
      ${block(0, floor, width, height - floor, `fill="${mood[0]}"`)}${backlit(mood, band)}<g fill="#050307" color="#050307">${audience(lit, 2, height * 0.055)}</g>`;
  },
  singer(lit) {
    const { width, height, mood, random } = lit;
    const x = width * between(random, 0.4, 0.6);
    // The two players at the sides are blurred as if out of focus. The singer is 1.62 picture
    // heights tall and placed at 1.72, so the head stays in view and the frame cuts off the legs.
    return `${lights(lit, height)}<g filter="url(#soft)" opacity=".75" fill="${mood[0]}" color="${mood[0]}">${person(width * 0.14, height * 1.08, height * 0.85, 'bass', random)}${person(width * 0.88, height * 1.08, height * 0.85, 'guitar', random)}</g>
      ${backlit(mood, person(x, height * 1.72, height * 1.62, random() < 0.6 ? 'mic' : 'guitar', random), 5)}`;
  },
  crowd(lit) {
    const { width, height, mood, random } = lit;
    const floor = height * 0.62;
    // The players are small here, so the edge is 1.5: a wider blur would melt their limbs away.
    // The block below the floor line runs past the bottom, where the frame cuts it.
    return `${lights(lit, floor)}${backlit(mood, times(4, (index) => person(width * (0.26 + index * 0.16), floor, height * 0.27, (['guitar', 'mic', 'bass', 'keys'] as const)[index] as Holds, random)).join(''), 1.5)}
      ${block(0, floor, width, height, `fill="${mood[0]}"`)}${backlit(mood, audience(lit, 5, height * 0.06), 1.5)}`;
  },
  drummer(lit) {
    const { width, height, mood, random } = lit;
    // The warm glow lies between the lights and the drummer, so the figure stands out dark against
    // it.
    return `${lights(lit, height)}${glow(width / 2, height * 0.35, width * 0.3, mood[2], 0.85, 'behind')}${backlit(mood, drummer(width * 0.5, height * 1.02, height * 0.98, random), 4)}`;
  },
  hands(lit) {
    const { width, height, mood, random } = lit;
    // A negative angle turns anticlockwise in SVG, so the neck rises towards the right.
    const turn = between(random, -24, -12);
    const frets = marks(9, (index) =>
      block(index * width * 0.1 - width * 0.1, height * 0.42, 5, height * 0.17, `fill="${mood[3]}" opacity=".55"`),
    );
    // The six strings lie from 0.435 to 0.57 of the height, inside the neck's 0.41 to 0.60, and
    // thicken from 1.6 to 4.1. They overshoot both sides so that the turn does not bring their
    // ends into view.
    const strings = marks(6, (index) =>
      stroke(
        pairs(-width * 0.3, height * (0.435 + index * 0.027), width * 1.3, height * (0.435 + index * 0.027)),
        1.6 + index * 0.5,
        `stroke="${mood[2]}" opacity=".8"`,
      ),
    );
    // Fingers carry no fill of their own, so backlit can paint them once as light and once as
    // shadow.
    const fingers = marks(4, (index) => {
      const x = width * (0.36 + index * 0.075);
      return limb(
        pairs(x + 30, height * 0.75, x + 8, height * 0.57, x - 6, height * (0.44 + index * 0.025)),
        width * 0.048,
      );
    });
    return `${lights(lit, height)}<g transform="rotate(${turn.toFixed(1)} ${width / 2} ${height / 2})">${block(-width * 0.3, height * 0.41, width * 1.6, height * 0.19, `fill="${mood[0]}"`)}${frets}${strings}
      ${backlit(
        mood,
        `${fingers}${oval(width * 0.55, height * 0.86, width * 0.2, height * 0.18)}${limb(
          pairs(width * 0.6, height * 0.9, width * 0.85, height * 1.4),
          width * 0.17,
        )}`,
        4,
      )}</g>`;
  },
  portrait(lit) {
    const { width, height, mood, random } = lit;
    // One unit is a hundredth of the height, so a picture 600 high has units of 6 and the face
    // keeps its proportions at other sizes.
    const u = height / 100;
    const bokeh = marks(16, () =>
      dot(
        random() * width,
        random() * height,
        between(random, 2, 9) * u,
        `fill="${random() < 0.5 ? mood[2] : mood[3]}" opacity="${between(random, 0.12, 0.45).toFixed(2)}"`,
      ),
    );
    // All six hair shapes are built and one is picked. The factor 6 must match the length of the
    // list, or some shapes would never appear or the pick could be undefined.
    const hair = [
      oval(0, -7, 17.5, 17),
      oval(0, -5, 19, 20) + oval(-13, 16, 8, 24) + oval(13, 16, 8, 24),
      oval(0, -8, 17.5, 16) + oval(2, -27, 9, 8),
      oval(0, -11, 25, 3.4) + oval(0, -18, 16, 12),
      marks(11, (index) => dot(...around(0, -5, 16, Math.PI * (0.9 + index * 0.12)), 7.5)),
      oval(0, -7, 17, 17) + marks(7, (index) => oval(-12 + index * 4, -24 - 3 * Math.sin(index), 2.4, 7)),
    ][Math.floor(random() * 6)];
    const bust = `${oval(0, 0, 15, 20)}${hair}${block(-7, 12, 14, 20)}${oval(0, 62, 40, 33)}`;
    // Mirrors the light on cheek and shoulder to one side or the other.
    const side = random() < 0.5 ? -1 : 1;
    const cheek =
      oval(side * 8, 3, 6, 13, `fill="${mood[2]}" opacity=".6"`) +
      oval(side * 22, 46, 10, 13, `fill="${mood[3]}" opacity=".4"`);
    const glasses = `<g fill="none" stroke="${mood[3]}" stroke-width=".9" opacity=".9">${oval(-6.5, -1, 5, 4.4)}${oval(6.5, -1, 5, 4.4)}</g>`;
    const x = width * between(random, 0.44, 0.56);
    /** The face is drawn a hundred units high, about its middle. */
    const face = (marks: string): string => `<g transform="translate(${x} ${43 * u}) scale(${u})">${marks}</g>`;
    // The cheek light has to follow the backlit bust, which would otherwise cover it, and goes
    // through the same placing as the bust so that both line up. Glasses come last and unblurred,
    // in about a third of the portraits.
    return `${glow(width * 0.3, height * 0.25, width * 0.8, mood[1], 1, 'wall')}${glow(width * 0.75, height * 0.4, width * 0.55, mood[2], 0.75, 'lamp')}<g filter="url(#soft)">${bokeh}</g>
      ${backlit(mood, face(bust), 0.8 * u)}<filter id="skin" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${3.4 * u}"/></filter>
      <g filter="url(#skin)">${face(cheek)}</g>${random() < 0.35 ? face(glasses) : ''}`;
  },
  room(lit) {
    const { width, height, mood, random } = lit;
    const floor = height * 0.66;
    const chairs = marks(4, (row) =>
      marks(9, (column) => {
        // Chairs grow from 0.07 to 0.175 of the height towards the camera, and their spacing grows
        // with them: at a height of 600, from 84 to 210. Column 4 stays in the middle, so the rows
        // fan out.
        const size = height * (0.07 + row * 0.035);
        const x = width * 0.5 + (column - 4) * size * 2;
        const y = floor + row * height * 0.085 + size * 0.6;
        return `${block(x - size * 0.5, y - size, size, size * 0.6)}${limb(
          pairs(x - size * 0.45, y - size * 0.4, x - size * 0.5, y + size * 0.5),
          3,
        )}${limb(pairs(x + size * 0.45, y - size * 0.4, x + size * 0.5, y + size * 0.5), 3)}`;
      }),
    );
    // Nineteen bulbs reach both edges exactly. The squared sine hangs them in three swags: 0.16 of
    // the height at indexes 0, 6, 12 and 18, and 0.25 at 3, 9 and 15.
    const bulbs = marks(19, (index) => {
      const x = (index / 18) * width;
      const y = height * (0.16 + 0.09 * Math.sin((index / 18) * Math.PI * 3) ** 2);
      return `${dot(x, y, 16, `fill="${mood[2]}" opacity=".3"`)}${dot(x, y, 5, 'fill="#fff3d0"')}`;
    });
    // The performer stands on a platform a tenth of the height above the floor. The chairs come
    // last, since they are nearest.
    return `${lights(lit, floor)}${block(width * 0.27, floor - height * 0.1, width * 0.46, height * 0.1, `fill="${mood[0]}" opacity=".85"`)}${backlit(mood, person(width * 0.5, floor - height * 0.1, height * 0.33, random() < 0.5 ? 'guitar' : 'keys', random), 1.5)}
      ${bulbs}${block(0, floor, width, height, `fill="${mood[0]}" opacity=".8"`)}${backlit(mood, chairs, 1.5)}`;
  },
};

export const drawPhoto = ({ shot, seed, width, height }: PhotoOrder): string => {
  // Only the length of the shot's name enters the number: seed 2 with stage gives 67, and so does
  // seed 2 with crowd.
  const random = chance(seed * 31 + shot.length);
  const mood = moods[seed % moods.length] as Mood;
  const picture = shots[shot]({ width, height, mood, random });
  // Nobody holds a camera straight.
  const tilt = `translate(${width / 2} ${height / 2}) rotate(${between(random, -2, 2).toFixed(1)}) scale(1.06) translate(${-width / 2} ${-height / 2})`;
  // The plain background lies outside the tilted group, so a corner that the turned picture leaves
  // open shows the mood's shadow. The soft blur follows the width: 6.2 for a picture 800 wide.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"><filter id="soft" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="${(width / 130).toFixed(1)}"/></filter>
    <rect width="100%" height="100%" fill="${mood[0]}"/><g stroke-linecap="round" stroke-linejoin="round" transform="${tilt}">${picture}</g></svg>`;
};
