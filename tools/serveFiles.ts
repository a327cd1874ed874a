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
  '.woff2': 'font/woff2',
};

/** Whether the path of an address can be read. Paths such as "/%", "/%00" and "//" would end the server with an error. */
function isReadable(address: string): boolean {
  try {
    return URL.canParse(address, 'http://localhost') && !decodeURIComponent(address.split('?')[0]).includes('\0');
  } catch {
    return false;
  }
}

/** Answers a request with the file from the first folder that has it. */
function sendFile(folders: string[], request: IncomingMessage, response: ServerResponse): void {
  const path = posix.normalize(decodeURIComponent((request.url ?? '/').split('?')[0]));
  const name = path.endsWith('/') ? `${path}index.html` : path;
  const file = folders
    .map((folder) => join(folder, name))
    .find((candidate) => statSync(candidate, { throwIfNoEntry: false })?.isFile());
  // A path with ".." could lead out of the folders.
  if (!file || path.includes('..')) {
    response.writeHead(404).end();
    return;
  }
  // The content behind these addresses never changes, so browsers may keep it.
  if (/[?&]v=\w|^\/assets\//.test(request.url ?? ''))
    response.setHeader('Cache-Control', 'max-age=31536000, immutable');
  response.setHeader('Content-Type', TYPES[extname(file)] ?? 'application/octet-stream');
  createReadStream(file).pipe(response);
}

/** Asks the services one after the other until one of them answers. If none does, sends a file. */
function answer(request: IncomingMessage, response: ServerResponse, services: Service[], folders: string[]): void {
  const [service, ...otherServices] = services;
  if (!service) {
    sendFile(folders, request, response);
    return;
  }
  // A service that has no answer calls this function.
  service(request, response, (error) => {
    if (error) response.writeHead(500).end();
    else answer(request, response, otherServices, folders);
  });
}

/** Starts a plain web server. Requests go to the services first, then to the first of the folders that has the file. */
export async function serveFiles(folders: string[], services: Service[] = [], port = 0): Promise<Page> {
  const server = createServer((request, response) => {
    if (isReadable(request.url ?? '/')) answer(request, response, services, folders);
    else response.writeHead(400).end();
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
