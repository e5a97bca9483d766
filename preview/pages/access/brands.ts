/** The simple pages of vendor brands, media organizations and services. */
import { Hono } from 'hono';
import type { OrganizationView } from '../../../site/records/page-team-records.ts';
import { postsFrom } from '../../posts/posts.ts';
import { body, type Call, checkRevision, type Env, member, refuse, text } from '../../server/http.ts';
import { pageRights } from '../../server/rights.ts';
import { identityOf, publicLinksFrom } from './pages.ts';

/**
 * Shared start of both routes. The viewer must be a member before the page is looked up, and the
 * lookup key joins the route's parts, as in 'service:boiler-room-b'.
 */
const brandIn = (call: Call) => {
  const { town } = call.var;
  const viewer = member(call);
  const page = `${call.req.param('kind')}:${call.req.param('id')}`;
  const brand = town.brandPages.get(page) ?? refuse(404, 'This page is not available.');
  return { town, viewer, page, brand, rights: pageRights(town, viewer, page) };
};

export const routes = new Hono<Env>()
  .get('/organizations/:kind/:id', (call) => {
    const { town, viewer, page, brand, rights } = brandIn(call);
    // `categories` exists only on some pages, and `vendorBrand` is left out of the answer when it
    // is missing.
    const { name, bio, categories, revision } = brand;
    return call.json({
      page: { ...identityOf(town, page), bio, canEdit: rights.edit, canPublish: rights.publish, member: rights.member },
      ...(categories && { vendorBrand: { name, categories } }),
      posts: postsFrom(town, viewer, page),
      revision,
    } satisfies OrganizationView);
  })
  .put('/organizations/:kind/:id', async (call) => {
    // The body is awaited before the page is looked up, so nothing can change the page between the
    // revision check and the write.
    const sent = await body(call);
    const { brand, rights } = brandIn(call);
    if (!rights.edit) refuse(403, 'U may not edit this page.');
    checkRevision(sent.revision, brand.revision, 'This page changed since you opened it.');
    // All new values are worked out before any is assigned, so a refused name or link leaves the
    // page as it was. A save of revision 3 stores 4.
    Object.assign(brand, {
      name: text(sent.name, 140) || refuse(400, 'Enter the name of the page.'),
      bio: text(sent.bio, 1200),
      links: publicLinksFrom(sent.links),
      revision: brand.revision + 1,
    });
    return call.json({});
  });
