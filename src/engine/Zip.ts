import { strFromU8, unzipSync } from 'fflate';

export interface ZipEntry {
  name: string;
  folder: boolean;
  /** Unpacked when it is asked for, so that a large archive can be taken in piece by piece. */
  text(): string;
}

/** What an archive holds; rejects when it is damaged. */
export async function openZip(bytes: Uint8Array): Promise<ZipEntry[]> {
  const names: string[] = [];
  unzipSync(bytes, { filter: ({ name }) => (names.push(name), false) });
  return names.map((name) => ({
    name,
    folder: name.endsWith('/'),
    text: () => strFromU8(unzipSync(bytes, { filter: (file) => file.name === name })[name]),
  }));
}
