import { strFromU8, unzip } from 'fflate';

export interface ZipEntry {
  name: string;
  folder: boolean;
  text(): string;
}

/** Opens an archive off the main thread where it can; rejects when it is damaged. */
export function openZip(bytes: Uint8Array): Promise<ZipEntry[]> {
  return new Promise((resolve, reject) => {
    unzip(bytes, (error, files) => {
      if (error) reject(error);
      else resolve(Object.entries(files).map(([name, data]) => ({ name, folder: name.endsWith('/'), text: () => strFromU8(data) })));
    });
  });
}
