/** The sign over a vendor's table: the brand and what it sells. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { chips } from '../../kit/small-markup.ts';
import type { VendorBrand } from '../../records/page-team-records.ts';

export const vendorBrandCard = (brand: VendorBrand | undefined, { canEdit = false } = {}): Markup =>
  brand
    ? html`<aside class="pg-brand" aria-label="Vendor brand">
        <p>At the table of</p>
        <strong>${brand.name}</strong>
        ${chips(brand.categories)}
        ${canEdit && html`<p>The brand’s name follows “Edit shared page” below.</p>`}
      </aside>`
    : nothing;
