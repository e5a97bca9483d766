import type { CSSOptions } from 'vite';

type Plugin = NonNullable<Exclude<NonNullable<CSSOptions['postcss']>, string>['plugins']>[number];

/**
 * Safari below 17.4 drops a `content` that says how it is read out, and with it the sign or the title that is shown.
 * So the plain one stands before it.
 */
export const plainContent: Plugin = {
  postcssPlugin: 'plain-content',
  Once(sheet, { AtRule }) {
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
  },
};
