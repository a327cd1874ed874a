// Loaded into every process of the tests before its own code.
import { isMainThread } from 'node:worker_threads';
import { endWithParent } from './endWith.mjs';

if (isMainThread) endWithParent();
