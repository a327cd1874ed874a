import { fileURLToPath } from 'node:url';
import { copyWorld } from './core/worldFile';

try {
  const copy = copyWorld(process.env.DATA || fileURLToPath(new URL('../data', import.meta.url)));
  console.log(
    `The world as it is now stands in ${copy}. To go back to it, end the server and put it in the place of world.db.`,
  );
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}
