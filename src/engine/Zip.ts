import { strFromU8, unzipSync } from 'fflate';

export interface ZipEntry {
  name: string;
  folder: boolean;
  /** Unpacked when it is asked for, so that a large archive can be taken in piece by piece. */
  text(): string;
}

const AT_ONCE = 32;

/** What an archive holds; rejects when it is damaged. */
export async function openZip(bytes: Uint8Array): Promise<ZipEntry[]> {
  const names: string[] = [];
  unzipSync(bytes, { filter: ({ name }) => (names.push(name), false) });
  const unpacked: Record<string, Uint8Array> = {};
  // Each time the archive's whole list is read, so that every file alone would take long.
  const unpack = (from: number) => {
    const wanted = new Set(names.slice(from, from + AT_ONCE));
    Object.assign(unpacked, unzipSync(bytes, { filter: ({ name }) => wanted.has(name) }));
  };
  return names.map((name, place) => ({
    name,
    folder: name.endsWith('/'),
    text: () => {
      if (!unpacked[name]) unpack(place);
      const text = strFromU8(unpacked[name]);
      // The others wait until they are asked for, in whatever order.
      delete unpacked[name];
      return text;
    },
  }));
}
