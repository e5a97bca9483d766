/** Markup that the reference pages share with a band's booking record. */
import { type Markup, nothing } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';

/** Empty for an unsafe address. */
export const referenceLink = (address: string | undefined, title: string, className = 'pill small'): Markup =>
  httpsAddress(address) ? outsideLink(address, `${title} ↗`, className) : nothing;
