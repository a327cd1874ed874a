import { accessSync, constants, mkdirSync } from 'node:fs';
import { splitList } from '../../src/core/splitList';
import { StartError } from './StartError';
import { FIRST_COMPUTER_PLAYER, FIRST_UID } from './uids';

type Environment = Record<string, string | undefined>;

/**
 * Reads the server's settings from the environment. Throws for the first invalid one. An empty setting counts as not
 * set.
 */
export function startSettings(env: Environment) {
  function number(name: string, usual: number, min: number, max: number, meaning: string, step = 1): number {
    const text = env[name]?.trim() || String(usual);
    const value = Number(text);
    if (!(value >= min && value <= max) || value % step)
      throw new StartError(`${name} must be ${meaning} from ${min} to ${max}, not "${text}".`);
    return value;
  }
  const editions = splitList(env.EDITIONS ?? '').map((text) => text.trim());
  const wrong = editions.find((text) => !/^[1-9]\d*$/.test(text));
  if (wrong !== undefined)
    throw new StartError(`EDITIONS must be a list of channel numbers such as 101,111; "${wrong}" is not a number.`);
  return {
    port: number('PORT', 8081, 0, 65_535, 'a number'),
    /** The port on which clients look for the server. */
    gamePort: number('GAME_PORT', 8081, 1, 65_535, 'a number'),
    lords: number('LORDS', 2000, 0, FIRST_UID - FIRST_COMPUTER_PLAYER, 'the number of computer players,'),
    zone: number('ZONE', 0, -12, 14, 'your time zone in hours east of UTC, such as 2, -5 or 5.5,', 0.25),
    editions: editions.map(Number),
  };
}

/** Creates the folder of a world if it does not exist. Throws if the server cannot write into it. */
export function needFolder(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true });
    accessSync(folder, constants.R_OK | constants.W_OK | constants.X_OK);
  } catch (error) {
    throw new StartError(
      `The server cannot write into ${folder} (${(error as Error).message}). Choose another folder: DATA=…`,
    );
  }
}

/** Translates the system's error when the server cannot listen on this host and port. */
export function listenError(error: NodeJS.ErrnoException, port: number, host: string): Error {
  switch (error.code) {
    case 'EADDRINUSE':
      return new StartError(`Port ${port} is in use. End the other program, or choose another port: PORT=…`);
    case 'EACCES':
      return new StartError(`This user may not open port ${port}. Choose another port: PORT=…`);
    case 'ENOTFOUND':
    case 'EADDRNOTAVAIL':
    case 'EAI_AGAIN':
    case 'EINVAL':
      return new StartError(`HOST must be an address of this machine, such as 127.0.0.1, not "${host}".`);
    default:
      return error;
  }
}
