import { parentPort } from 'node:worker_threads';
import { register } from 'tsx/esm/api';

// Worker threads do not inherit the loader for TypeScript.
register();

parentPort.on('message', async ({ source, name, args }) => {
  try {
    const module = await import(new URL(`../${source}`, import.meta.url).href);
    await module[name](...args);
    parentPort.postMessage(null);
  } catch (error) {
    parentPort.postMessage(error);
  }
});
