import { accessSync, constants, mkdirSync } from 'node:fs';
import { splitList } from '../../src/core/splitList';
import { StartError } from './StartError';
import { FIRST_COMPUTER_PLAYER, FIRST_UID } from './uids';

type Environment = Record<string, string | undefined>;

const MAX_PORT = 65_535;

/**
 * Reads the server's settings from the environment. Throws for the first invalid one. An empty setting counts as not
 * set.
 */
export function startSettings(env: Environment) {
  // The uids of computer players end where those of players begin.
  const mostLords = FIRST_UID - FIRST_COMPUTER_PLAYER;
  const zoneMeaning = 'your time zone in hours east of UTC, such as 2, -5 or 5.5,';
  const editions = splitList(env.EDITIONS ?? '').map((text) => text.trim());
  const invalidEdition = editions.find((text) => !/^[1-9]\d*$/.test(text));
  if (invalidEdition !== undefined)
    throw new StartError(
      `EDITIONS must be a list of channel numbers such as 101,111; "${invalidEdition}" is not a number.`,
    );
  return {
    port: numberIn(env, 'PORT', { usual: 8081, min: 0, max: MAX_PORT }),
    /** The port on which clients look for the server. */
    gamePort: numberIn(env, 'GAME_PORT', { usual: 8081, min: 1, max: MAX_PORT }),
    lords: numberIn(env, 'LORDS', { usual: 2000, min: 0, max: mostLords, meaning: 'the number of computer players,' }),
    zone: numberIn(env, 'ZONE', { usual: 0, min: -12, max: 14, step: 0.25, meaning: zoneMeaning }),
    editions: editions.map(Number),
  };
}

interface NumberSetting {
  /** Value if the setting is not set. */
  usual: number;
  min: number;
  max: number;
  /** Only multiples of this number are valid. */
  step?: number;
  /** What the error message says about the setting. */
  meaning?: string;
}

/** Reads a setting that is a number. Throws if it is invalid. */
function numberIn(
  env: Environment,
  name: string,
  { usual, min, max, step = 1, meaning = 'a number' }: NumberSetting,
): number {
  const text = env[name]?.trim() || String(usual);
  const value = Number(text);
  const isInRange = value >= min && value <= max;
  if (!isInRange || value % step)
    throw new StartError(`${name} must be ${meaning} from ${min} to ${max}, not "${text}".`);
  return value;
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
