/*
 * Copies the world from the path in `DATA`, or from the default folder if that is unset or empty.
 */
import { fileURLToPath } from 'node:url';
import { giveUp } from './core/StartError';
import { copyWorld } from './core/worldFile';

try {
  const copy = copyWorld(process.env.DATA || fileURLToPath(new URL('../data', import.meta.url)));
  console.log(
    `The world as it is now stands in ${copy}. To go back to it, end the server and put it in the place of world.db.`,
  );
} catch (error) {
  giveUp(error);
}
