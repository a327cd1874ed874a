import { createServer } from 'node:net';
import { lockFolder } from '../server/core/folderLock';
import { StartError } from '../server/core/StartError';
import { needFolder, listenError } from '../server/core/startSettings';

// Checks before the game starts. Each error says what to do.

const LAST_PORT = 65_535;

export function needValidPort(PORT: string): void {
  const port = Number(PORT);
  if (port < 1 || port >= LAST_PORT)
    throw new StartError(
      `PORT must be a number from 1 to ${LAST_PORT - 1}, not "${PORT}". The game server uses the port after it.`,
    );
}

/**
 * Refuses to start if another program uses the port `wanted`. Tries it by listening on it for a moment. `port` is the first
 * of the game's two ports.
 */
export function needFreePort(wanted: number, port: number, host: string): Promise<void> {
  const otherPort = port + 10 < LAST_PORT ? port + 10 : port - 10;
  const advice = `End the other program, or start a second game beside it: PORT=${otherPort} DATA=.cache/second npm start`;
  return new Promise((resolve, reject) => {
    const probe = createServer().once('error', (error: NodeJS.ErrnoException) =>
      reject(
        error.code === 'EADDRINUSE'
          ? new StartError(`Port ${wanted} is in use. ${advice}`)
          : listenError(error, wanted, host),
      ),
    );
    probe.listen(wanted, host, () => probe.close(() => resolve()));
  });
}

/** Refuses to start if another game server uses the data folder. The game server itself locks the folder later. */
export function needUnusedFolder(data: string): void {
  needFolder(data);
  const unlock = lockFolder(data);
  if (!unlock)
    throw new StartError(
      `Another game server uses the folder ${data}. End it, or choose another folder: DATA=.cache/second npm start`,
    );
  unlock();
}
