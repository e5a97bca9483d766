/** Files that have no address of their own: the route that sends one first checks who is asking. */
import type { WorkspaceFile } from '../../site/records/desk-records.ts';
import { developed } from '../art/darkroom.ts';
import { typeOf } from './files.ts';
import { refuse } from './http.ts';
import type { Town } from './town.ts';

export interface PrivateFile {
  /** The owner. The file is deleted with their account. */
  account?: string;
  bytes: Uint8Array;
  /** Without a type, the first bytes of the file tell it. */
  type?: string;
  /** A file with a name is saved, not shown. */
  name?: string;
  /** For a file that is replaced under the same id: its version, and who uploaded it when. */
  version?: string;
  by?: string;
  at?: string;
  /** For samples: the address of the drawn picture that is sent in place of `bytes`. */
  sample?: string;
}

export const stores = () => ({ privateFiles: new Map<string, PrivateFile>() });

/** Stores a file, and returns the id under which a record can name it. */
export const keepPrivateFile = (town: Town, file: PrivateFile, id: string = crypto.randomUUID()): string => {
  town.privateFiles.set(id, file);
  return id;
};

/** A file in the form in which Crew HQ sends it. The caller has checked the right to it. */
export const privateFileAnswer = async (town: Town, id = ''): Promise<WorkspaceFile> => {
  const file = town.privateFiles.get(id) ?? refuse(404, 'This file is no longer here.');
  const bytes = (await developed(file.sample ?? '')) ?? file.bytes;
  const mime = file.type || typeOf(bytes) || 'application/octet-stream';
  return { base64: Buffer.from(bytes).toString('base64'), mime, name: file.name ?? 'file' };
};
