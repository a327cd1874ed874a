import { goOn } from './lords';
import { everySecond } from '../core/seconds';

everySecond((server) => void goOn(server));
