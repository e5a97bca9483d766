/** Converts the contents of a formatted box to the text that is stored. */
import { joiner, textLink } from '../widgets/rich-text.ts';

interface Look {
  /** One asterisk for italic, two for bold, three for both. */
  stars: number;
  link: string;
}
interface Run extends Look {
  text: string;
}
const plain: Look = { stars: 0, link: '' };
const alike = (one: Look | undefined, other: Look): boolean => one?.stars === other.stars && one.link === other.link;

const lookOf = (element: Element, around: Look): Look => {
  if (element.matches('b, strong')) return { ...around, stars: around.stars | 2 };
  if (element.matches('i, em')) return { ...around, stars: around.stars | 1 };
  if (element.matches('a')) return { ...around, link: textLink(element.getAttribute('href') ?? '') };
  return around;
};

/** The contents of the box, as parts with the same formatting. */
const runsOf = (box: Node): Run[] => {
  const runs: Run[] = [];
  let line: 'new' | 'open' | 'ended' = 'new';

  const add = (text: string, look: Look) => {
    const last = runs.at(-1);
    if (last && alike(last, look)) last.text += text;
    else runs.push({ text, ...look });
  };
  // Write a line break only when text follows: browsers end a block with an invisible one.
  const goOn = (look: Look) => {
    if (line === 'ended') add('\n', alike(runs.at(-1), look) ? look : plain);
    line = 'open';
  };
  const breakLine = (look: Look) => {
    goOn(look);
    line = 'ended';
  };
  const meetBlock = (element: Element) => {
    if (element.matches('div, p, li') && line === 'open') line = 'ended';
  };

  const walk = (node: Node, look: Look): void => {
    if (node instanceof Text)
      for (const [index, text] of node.data.replaceAll(joiner, '').split('\n').entries()) {
        if (index) breakLine(look);
        if (!text) continue;
        goOn(look);
        add(text, look);
      }
    if (!(node instanceof Element) || node.matches('script, style, iframe, object, embed')) return;
    if (node.matches('br')) breakLine(look);
    meetBlock(node);
    for (const child of node.childNodes) walk(child, lookOf(node, look));
    meetBlock(node);
  };
  walk(box, plain);
  return runs;
};

const apart = (before: string, after: string): string =>
  before + (before.endsWith('*') && after.startsWith('*') ? joiner : '') + after;

/** An unmatched parenthesis would end the address too early. */
const closedAddress = (link: string): string => {
  let open = 0;
  for (const character of link) {
    if (character === '(') open++;
    if (character === ')' && --open < 0) break;
  }
  return open ? link.replaceAll('(', '%28').replaceAll(')', '%29') : link;
};

/** The stored text for the contents of the box. */
export const editorText = (box: Node): string => {
  let text = '';
  let link = '';
  for (const run of [...runsOf(box), { text: '', ...plain }]) {
    if (run.link !== link) text += (link && `](${closedAddress(link)})`) + (run.link && '[');
    link = run.link;
    const mark = '*'.repeat(run.stars);
    const words = run.text.replace(/[\\*[\]]/g, '\\$&');
    text = apart(text, mark + apart(words, mark));
  }
  return text;
};
