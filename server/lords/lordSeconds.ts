import { simulateInTurns } from './lords';
import { everySecond } from '../core/seconds';

// Functions of `everySecond` run in the order in which their files are loaded. This call is not in `lords.ts`, because
// many files import that one: it is loaded early, so the simulation would run before functions that it now follows.
everySecond((server) => void simulateInTurns(server));
