import type { CSSOptions } from 'vite';

type Plugin = NonNullable<Exclude<NonNullable<CSSOptions['postcss']>, string>['plugins']>[number];

/** Adds replacements for CSS that older browsers do not know. */
export const olderStyles: Plugin = {
  postcssPlugin: 'older-styles',
  Once(sheet, { AtRule }) {
    // Safari before 17.4 does not know `content` with a text for screen readers, and would show nothing at all.
    sheet.walkDecls('content', (declaration) => {
      const [, shown] = /^(.+) \/ ""$/.exec(declaration.value) ?? [];
      if (!shown) return;
      declaration.cloneBefore({ value: shown });
      if (!shown.includes('var(')) return;
      // When a value contains a variable, a browser only notices too late that it cannot read it. A `@supports` rule
      // decides earlier.
      const where = new AtRule({ name: 'supports', params: '(content: "" / "")' });
      declaration.replaceWith(where);
      where.append(declaration);
    });
    // In browsers without `field-sizing`, a script reads this property and makes text areas grow
    // (kit/forms/growing-areas.ts).
    sheet.walkDecls('field-sizing', (declaration) => void declaration.cloneBefore({ prop: '--field-sizing' }));
  },
};
