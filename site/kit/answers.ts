/** Answers of the community server, and the errors of calls that failed. */

/** What happened to a call without an answer: it never left the device, or the server may have carried it out. */
export type Fate = 'unsent' | 'unknown';

/** The error of a server call. If the server gave no proper answer, it has a `fate` and no `status`. */
export type ApiError = Error & {
  readonly status?: number | undefined;
  readonly fate?: Fate;
  /** The desktop edition refused the call itself, so there is no newer record to load. */
  readonly isDevices?: boolean;
};

export const apiError = (message: string, status?: number): ApiError => Object.assign(new Error(message), { status });

/** The message for a lost connection on all screens. The browsers' own messages differ, and none says what to do. */
export const unreachable = 'The community could not be reached. Check your connection and try again.';

/** The failure of a call that the server did not answer. */
export const unanswered = (fate: Fate, message = unreachable): ApiError => Object.assign(new Error(message), { fate });

export const statusOf = (failure: unknown): number | undefined =>
  failure instanceof Error ? (failure as ApiError).status : undefined;

/** Whether a write was refused because the server has a newer record. */
export const isConflict = (failure: unknown): boolean => statusOf(failure) === 409 && !(failure as ApiError).isDevices;

const fateOf = (failure: unknown): Fate | undefined =>
  failure instanceof Error ? (failure as ApiError).fate : undefined;

/** Whether the server gave no proper answer, as without a connection. */
export const isUnanswered = (failure: unknown): boolean => fateOf(failure) !== undefined;

/** Whether the server may have carried out a failed call. Otherwise it was never sent, or it was refused. */
export const mayBeDone = (failure: unknown): boolean =>
  fateOf(failure) === 'unknown' || (statusOf(failure) ?? 0) >= 500;

/** Wraps a request that precedes a write. If it fails, the write was not sent, so it cannot have been saved. */
export const beforeWrite = <Answer>(work: Promise<Answer>): Promise<Answer> =>
  work.catch((failure) => {
    throw mayBeDone(failure) ? unanswered('unsent', messageOf(failure)) : failure;
  });

/** Whether the same call may succeed later: the server was not reached, or has a problem. */
export const mayWorkLater = (failure: unknown): boolean => isUnanswered(failure) || (statusOf(failure) ?? 0) >= 500;

/** Whether the session, the right or the record is gone, so that trying again does not help. */
export const isRefusal = (failure: unknown): boolean => [401, 403, 404].includes(statusOf(failure) ?? 0);

/** The message of an error, with a period at the end: browsers leave it out, and more text may follow. */
export const messageOf = (failure: unknown): string =>
  (failure instanceof Error ? failure.message : String(failure)).replace(/[\p{L}\p{N}]$/u, '$&.');

/** The message of an error, with the advice to try again if that may help. */
export const retryMessage = (failure: unknown): string =>
  messageOf(failure).replace(/(?<!try again\.)$/i, ' Try again.');

/**
 * The desktop edition answers in place of a server that it cannot reach. This header says what happened to the call, so
 * that the page treats it like a lost connection.
 */
export const fateHeader = 'X-KX-Fate';

/** Marks refusals by the desktop edition itself. */
export const deviceHeader = 'X-KX-Device';

/** Waits for an answer of the server. Without a connection, it fails with the site's own message. */
export const answerOf = async (asked: () => Promise<Response>): Promise<Response> => {
  const wasConnected = navigator.onLine;
  try {
    return await asked();
  } catch {
    throw unanswered(wasConnected ? 'unknown' : 'unsent');
  }
};

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/**
 * Calls the community server. Returns the parsed answer, or throws an `ApiError`. A call with `keepalive` continues
 * after the page was closed.
 */
export type Api = <Answer = unknown>(
  route: string,
  method?: Method,
  data?: unknown,
  headers?: Record<string, string>,
  keepalive?: boolean,
) => Promise<Answer>;

/** The answer without fields that are `null`, as default values only replace missing fields. */
export const withoutNull = <Answer extends object>(answer: Answer): Answer =>
  Object.fromEntries(Object.entries(answer).filter(([, value]) => value !== null)) as Answer;

/** Builds a server path or a page address, with every inserted value encoded once. */
export const path = (parts: TemplateStringsArray, ...values: (string | number)[]): string =>
  parts.reduce((text, part, index) => text + encodeURIComponent(values[index - 1] as string | number) + part);

/** The plain value of an address segment. One that cannot be decoded is returned unchanged. */
export const decoded = (segment: string): string => {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
};
