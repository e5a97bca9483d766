import type { CSSOptions } from 'vite';

type Plugin = NonNullable<Exclude<NonNullable<CSSOptions['postcss']>, string>['plugins']>[number];

/** Writes for older browsers what they drop. */
export const olderStyles: Plugin = {
  postcssPlugin: 'older-styles',
  Once(sheet, { AtRule }) {
    // Safari below 17.4 knows no `content` that says how it is read out, and would show no sign and no title at all.
    sheet.walkDecls('content', (declaration) => {
      const [, shown] = /^(.+) \/ ""$/.exec(declaration.value) ?? [];
      if (!shown) return;
      declaration.cloneBefore({ value: shown });
      if (!shown.includes('var(')) return;
      // With a variable in it, a browser finds out too late that it cannot read the second one.
      const where = new AtRule({ name: 'supports', params: '(content: "" / "")' });
      declaration.replaceWith(where);
      where.append(declaration);
    });
    // Where text areas do not grow by themselves, a script looks for this (kit/forms/growing-areas.ts).
    sheet.walkDecls('field-sizing', (declaration) => void declaration.cloneBefore({ prop: '--field-sizing' }));
  },
};
