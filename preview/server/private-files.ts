/** Files that have no address of their own: the route that sends one first checks who is asking. */
import type { WorkspaceFile } from '../../site/records/desk-records.ts';
import { developed } from '../art/darkroom.ts';
import { typeOf } from './files.ts';
import { refuse } from './http.ts';
import type { Town } from './town.ts';

export interface PrivateFile {
  /** Whose it is; it goes when their account does. */
  account?: string;
  bytes: Uint8Array;
  /** Without one, the first bytes tell. */
  type?: string;
  /** A file with a name is saved, not shown. */
  name?: string;
  /** Of a file that is replaced under the same id: which one it is, and who brought it when. */
  version?: string;
  by?: string;
  at?: string;
  /** For samples: the darkroom's address of the picture that takes the place of its bytes. */
  sample?: string;
}

export const stores = () => ({ privateFiles: new Map<string, PrivateFile>() });

/** Keeps a file and gives the id under which a record can name it. */
export const keepPrivateFile = (town: Town, file: PrivateFile, id: string = crypto.randomUUID()): string => {
  town.privateFiles.set(id, file);
  return id;
};

/** A file as Crew HQ hands it out. The caller has checked the right to it. */
export const privateFileAnswer = async (town: Town, id = ''): Promise<WorkspaceFile> => {
  const file = town.privateFiles.get(id) ?? refuse(404, 'This file is no longer here.');
  const bytes = (await developed(file.sample ?? '')) ?? file.bytes;
  const mime = file.type || typeOf(bytes) || 'application/octet-stream';
  return { base64: Buffer.from(bytes).toString('base64'), mime, name: file.name ?? 'file' };
};
