/**
 * A show's flyers, as its promotion uses them. An export has the id of its task, and its version that of the approved
 * delivery.
 */
import type { PromoAsset, PromoExport } from '../../../site/records/promotion-records.ts';
import { artworkOf } from '../../operations/desk/artwork.ts';
import { refuse } from '../../server/http.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import type { Town } from '../../server/town.ts';
import { creditName } from '../../specialist/flyers/commissions.ts';

/**
 * Finds the delivery whose id is the task's approvedDeliveryId. An unknown task falls back to an
 * empty record, so it gives undefined just as a task without a matching delivery does.
 */
const approvedVersion = (town: Town, task: string) => {
  const { deliveries = [], approvedDeliveryId } = town.tasks.get(task) ?? {};
  return deliveries.find(({ id }) => id === approvedDeliveryId);
};

export const promoAssets = (town: Town, show: string): PromoAsset[] =>
  artworkOf(town, show).map(({ id, data, ready, stale }) => {
    // A flyer that is not ready gets no version even if a delivery was approved, and the label,
    // usage, ready, stale and external values below all follow from that.
    const version = ready ? approvedVersion(town, id) : undefined;
    const file = town.privateFiles.get(version?.fileId ?? '');
    const task = town.tasks.get(id);
    const credit = task ? creditName(town, task, version?.id ?? '') : '';
    const agreed = task?.commission?.terms.credit;
    // Becomes an empty string when there is no credit, which the last field turns into undefined.
    // Usage terms agreed in the commission take precedence over this sentence.
    const usual = credit && 'Commissioned for the promotion of this show, with its creator’s credit.';
    return {
      id,
      taskId: id,
      format: data.format,
      credit: credit || undefined,
      ready: Boolean(version) && !stale,
      stale: Boolean(version) && stale,
      external: Boolean(version && !version.fileId),
      version: version?.id ?? '',
      versionLabel: version && `Version ${version.version}`,
      mime: file?.type,
      bytes: file?.bytes.length || undefined,
      creditUrl: (agreed?.name === credit && agreed.url) || undefined,
      usage: version && ((task?.commission?.terms.usage ?? usual) || undefined),
    };
  });

/** One of these exports. Refuses if it is no longer the version that the page shows. */
export const exportOf = async (town: Town, among: PromoAsset[], id: string, version = ''): Promise<PromoExport> => {
  const asset = among.find((one) => one.id === id) ?? refuse(404, 'This export is no longer available.');
  // The caller names the version it saw, so a delivery approved in the meantime gives a 409
  // instead of a different file under the old label.
  if (!asset.ready || asset.version !== version) refuse(409, 'This export changed. Review the latest artwork.');
  const { credit, usage } = asset;
  const { fileId, url = '' } = approvedVersion(town, id) ?? {};
  // A delivery with a stored file is answered with that file, its credit and usage. One without a
  // file is external, and gives its url and credit alone.
  return fileId ? { ...(await privateFileAnswer(town, fileId)), credit, usage } : { url, credit };
};
