import { existsSync } from 'node:fs';
import { languageFiles } from './buildTables';
import { hashFolders } from './files';

/** Hash of everything that a process reads only once: this folder's code, and the translation file. */
const hashLoaded = (): string => hashFolders(['tools/content', ...languageFiles().filter((file) => existsSync(file))]);
const LOADED_HASH = hashLoaded();
/** Whether code or translations have changed since this process loaded them. */
export const needsNewProcess = (): boolean => hashLoaded() !== LOADED_HASH;
