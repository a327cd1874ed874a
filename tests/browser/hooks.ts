import { ActivityLogic } from '../../src/activity/ActivityLogic';
import { openingChecks } from '../../src/activity/openingNotices';
import { SysGameConfig } from '../../src/core/SysGameConfig';
import { LegionData } from '../../src/legion/LegionData';
import * as inPage from './inPage';

// The page of tests carries these: Game.inPage calls the first, tests of activities without screens the second.
Object.assign(window, { inPage, ActivityLogic });
// On a busy machine the game would ask whether it should show less.
Object.assign(SysGameConfig, { getFrameLag: () => 0 });
// Nor does it suggest a legion, or show activities by itself, over what a test wants to tap.
Object.assign(LegionData, { isNeedPopJoinLegion: () => false });
Object.assign(ActivityLogic.inst, { isPopPanel: () => false });
// What is told of by the hour of the day would come to some runs only.
openingChecks.clear();
