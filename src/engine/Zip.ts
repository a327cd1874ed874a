import { strFromU8, unzipSync } from 'fflate';

export interface ZipEntry {
  name: string;
  folder: boolean;
  /** Unpacks the file only when called, so that a large archive can be read piece by piece. */
  text(): string;
}

const FILES_PER_CALL = 32;

/** The names of all files in an archive. Unpacks none of them. */
function fileNames(bytes: Uint8Array): string[] {
  const names: string[] = [];
  const refuse = ({ name }: { name: string }) => {
    names.push(name);
    return false;
  };
  unzipSync(bytes, { filter: refuse });
  return names;
}

/**
 * Reads the file list of a ZIP archive. The files are best read in the order of the list, each only once. Rejects if the
 * archive is damaged.
 */
export async function openZip(bytes: Uint8Array): Promise<ZipEntry[]> {
  const names = fileNames(bytes);
  const unpacked: Record<string, Uint8Array> = {};
  // Each call of `unzipSync` reads the archive's whole file list, so also unpack the files that are read next.
  const unpackFrom = (place: number) => {
    const wanted = new Set(names.slice(place, place + FILES_PER_CALL));
    Object.assign(unpacked, unzipSync(bytes, { filter: ({ name }) => wanted.has(name) }));
  };
  return names.map((name, place) => ({
    name,
    folder: name.endsWith('/'),
    text: () => {
      if (!unpacked[name]) unpackFrom(place);
      const text = strFromU8(unpacked[name]);
      // Frees the memory. A second call would unpack the file again.
      delete unpacked[name];
      return text;
    },
  }));
}
