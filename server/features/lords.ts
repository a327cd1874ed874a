/*
 * Calls goOn with the server every second, discarding its result.
 */
import { goOn } from '../lords/lords';
import { everySecond } from '../seconds';

everySecond((server) => void goOn(server));
