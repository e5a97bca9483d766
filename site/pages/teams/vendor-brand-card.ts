/** The sign over a vendor's table: what the brand sells. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { VendorBrand } from '../../records/page-team-records.ts';

export const vendorBrandCard = (brand: VendorBrand | undefined): Markup =>
  brand
    ? html`<aside class="pg-brand" aria-label="Vendor brand">
        <p>At the table of ${brand.name}</p>
        <strong>${brand.categories.join(' / ')}</strong>
      </aside>`
    : nothing;
