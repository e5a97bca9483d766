/** What the community server says, and what went wrong when it says nothing useful. */

/** What became of a call without an answer: it never left the device, or the server may have carried it out. */
export type Fate = 'unsent' | 'unknown';

/** The failure of a server call. Where the server gave no proper answer there is a `fate` and no `status`. */
export type ApiError = Error & {
  readonly status?: number | undefined;
  readonly fate?: Fate;
  /** The desktop edition refused it by itself: there is no newer record to look at. */
  readonly isDevices?: boolean;
};

export const apiError = (message: string, status?: number): ApiError => Object.assign(new Error(message), { status });

/** What every screen says of a lost connection. Each browser has other words for it, and none says what to do. */
export const unreachable = 'The community could not be reached. Check your connection and try again.';

/** The failure of a call that the server did not answer. */
export const unanswered = (fate: Fate, message = unreachable): ApiError => Object.assign(new Error(message), { fate });

export const statusOf = (failure: unknown): number | undefined =>
  failure instanceof Error ? (failure as ApiError).status : undefined;

/** Whether a write met a newer record on the server. */
export const isConflict = (failure: unknown): boolean => statusOf(failure) === 409 && !(failure as ApiError).isDevices;

const fateOf = (failure: unknown): Fate | undefined =>
  failure instanceof Error ? (failure as ApiError).fate : undefined;

/** Whether the server gave no proper answer, as without a connection. */
export const isUnanswered = (failure: unknown): boolean => fateOf(failure) !== undefined;

/** Whether the server may have carried out a call that failed. Otherwise it was never sent, or refused. */
export const mayBeDone = (failure: unknown): boolean =>
  fateOf(failure) === 'unknown' || (statusOf(failure) ?? 0) >= 500;

/** Waits for what goes ahead of a write. Where that fails, the write itself was not sent, and cannot have been saved. */
export const beforeWrite = <Answer>(work: Promise<Answer>): Promise<Answer> =>
  work.catch((failure) => {
    throw mayBeDone(failure) ? unanswered('unsent', messageOf(failure)) : failure;
  });

/** Whether the same call may succeed later: the server was not reached, or is in trouble. */
export const mayWorkLater = (failure: unknown): boolean => isUnanswered(failure) || (statusOf(failure) ?? 0) >= 500;

/** The session, the right or the record is gone; asking again will not help. */
export const isRefusal = (failure: unknown): boolean => [401, 403, 404].includes(statusOf(failure) ?? 0);

/** What went wrong, so that more can be said after it: what browsers say ends without a stop. */
export const messageOf = (failure: unknown): string =>
  (failure instanceof Error ? failure.message : String(failure)).replace(/[\p{L}\p{N}]$/u, '$&.');

/** A failure that is worth another try. */
export const retryMessage = (failure: unknown): string =>
  messageOf(failure).replace(/(?<!try again\.)$/i, ' Try again.');

/**
 * The desktop edition answers for a server that it cannot reach. This header of such an answer tells what became of
 * the call, so that its page takes it for a lost connection as any other browser does.
 */
export const fateHeader = 'X-KX-Fate';

/** Marks what the desktop edition refuses by itself. */
export const deviceHeader = 'X-KX-Device';

/** Waits for an answer of the server. A connection that brings none fails in the site's own words. */
export const answerOf = async (asked: () => Promise<Response>): Promise<Response> => {
  const wasConnected = navigator.onLine;
  try {
    return await asked();
  } catch {
    throw unanswered(wasConnected ? 'unknown' : 'unsent');
  }
};

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** Calls the community server: the parsed answer, or an `ApiError`. A call with `keepalive` outlives the page. */
export type Api = <Answer = unknown>(
  route: string,
  method?: Method,
  data?: unknown,
  headers?: Record<string, string>,
  keepalive?: boolean,
) => Promise<Answer>;

/** An answer without what is `null` in it: defaults stand in only for what is left out. */
export const withoutNull = <Answer extends object>(answer: Answer): Answer =>
  Object.fromEntries(Object.entries(answer).filter(([, value]) => value !== null)) as Answer;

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
