import { createReadStream, statSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, posix } from 'node:path';
import type { Service } from './hostServices';
import type { Page } from './page';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.mp3': 'audio/mpeg',
  '.ttf': 'font/ttf',
};

/** Whether the path of an address can be read. Paths such as "/%", "/%00" and "//" would end the server with an error. */
function isReadable(address: string): boolean {
  try {
    return URL.canParse(address, 'http://localhost') && !decodeURIComponent(address.split('?')[0]).includes('\0');
  } catch {
    return false;
  }
}

/** Starts a plain web server. Requests go to the services first, then to the first of the folders that has the file. */
export async function serveFiles(folders: string[], services: Service[] = [], port = 0): Promise<Page> {
  const file = (request: IncomingMessage, response: ServerResponse) => {
    const path = posix.normalize(decodeURIComponent((request.url ?? '/').split('?')[0]));
    const name = path.endsWith('/') ? `${path}index.html` : path;
    const found = folders
      .map((folder) => join(folder, name))
      .find((one) => statSync(one, { throwIfNoEntry: false })?.isFile());
    if (!found || path.includes('..')) {
      response.writeHead(404).end();
      return;
    }
    // The content behind these addresses never changes, so browsers may keep it.
    if (/[?&]v=\w|^\/assets\//.test(request.url ?? ''))
      response.setHeader('Cache-Control', 'max-age=31536000, immutable');
    response.setHeader('Content-Type', TYPES[extname(found)] ?? 'application/octet-stream');
    createReadStream(found).pipe(response);
  };
  const server = createServer((request, response) => {
    if (!isReadable(request.url ?? '/')) {
      response.writeHead(400).end();
      return;
    }
    const tryServices = (left: Service[]): void => {
      const [service, ...others] = left;
      if (service) service(request, response, (error) => (error ? response.writeHead(500).end() : tryServices(others)));
      else file(request, response);
    };
    tryServices(services);
  });
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}
