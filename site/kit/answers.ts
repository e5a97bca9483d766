/** What the community server says, and what went wrong when it says nothing useful. */

/** The failure of a server call. `status` is absent when no proper answer came back. */
export type ApiError = Error & { readonly status?: number };

export const apiError = (message: string, status?: number): ApiError =>
  Object.assign(new Error(message), status === undefined ? {} : { status });

/** Something that is no community server has answered, as a proxy does whose server is out of reach. */
export class UnreadableAnswer extends Error {}

export const statusOf = (failure: unknown): number | undefined =>
  failure instanceof Error ? (failure as ApiError).status : undefined;

/** No answer came that tells whether the server has carried a write out; it may have. */
export const mayBeDone = (failure: unknown): boolean =>
  failure instanceof TypeError || failure instanceof UnreadableAnswer || (statusOf(failure) ?? 0) >= 500;

/** The session, the right or the record is gone; asking again will not help. */
export const isRefusal = (failure: unknown): boolean => [401, 403, 404].includes(statusOf(failure) ?? 0);

/** What went wrong, so that more can be said after it: what browsers say of a lost connection ends without a stop. */
export const messageOf = (failure: unknown): string =>
  (failure instanceof Error ? failure.message : String(failure)).replace(/[\p{L}\p{N}]$/u, '$&.');

/** A failure that is worth another try. */
export const retryMessage = (failure: unknown): string =>
  messageOf(failure).replace(/(?<!try again\.)$/i, ' Try again.');

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** Calls the community server: the parsed answer, or an `ApiError`. A call with `keepalive` outlives the page. */
export type Api = <Answer = unknown>(
  route: string,
  method?: Method,
  data?: unknown,
  headers?: Record<string, string>,
  keepalive?: boolean,
) => Promise<Answer>;

/** Writes a server path or a page address; every value put into it is encoded, once. */
export const path = (parts: TemplateStringsArray, ...values: (string | number)[]): string =>
  parts.reduce((text, part, index) => text + encodeURIComponent(values[index - 1] as string | number) + part);

/** The plain value of an address segment; a segment that cannot be decoded stays as it is written. */
export const decoded = (segment: string): string => {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
};
