import { ActivityLogic } from '../../src/activity/ActivityLogic';
import * as inPage from './inPage';

// The page of tests carries these: Game.inPage calls the first, tests of activities without screens the second.
Object.assign(window, { inPage, ActivityLogic });
