import { simulateInTurns } from './lords';
import { everySecond } from '../core/seconds';

everySecond((server) => void simulateInTurns(server));
