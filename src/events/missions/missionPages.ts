import type { Page } from '../../ui/framework/Page';
import { CrossServeFireRank } from '../CrossServeFireRank';
import { CrossServicePreheat } from '../CrossServicePreheat';
import { CrossServiceRank } from '../CrossServiceRank';
import { Mode } from './missionTabs';
import { ServerMissionDevil } from './ServerMissionDevil';
import { ServerMissionDynasty } from './ServerMissionDynasty';
import { ServerMissionGodHero } from './ServerMissionGodHero';
import { ServerMissionHero } from './ServerMissionHero';
import { ServerMissionLegion } from './ServerMissionLegion';
import { ServerMissionNpcAtk } from './ServerMissionNpcAtk';

/** Class of a page. Its constructor receives the number of the chapter, if the page belongs to one. */
type MissionPage = new (chapter?: number) => Page;

/** Pages in the window of the server missions for each phase of the server, in the order of the tabs. */
export const MISSION_PAGES: Record<Mode, MissionPage[]> = {
  [Mode.CHAPTERS]: [
    ServerMissionHero,
    ServerMissionLegion,
    ServerMissionNpcAtk,
    ServerMissionGodHero,
    ServerMissionDynasty,
  ],
  [Mode.AFTER_CHAPTERS]: [ServerMissionDevil, ServerMissionDynasty],
  [Mode.SEASON_AHEAD]: [CrossServicePreheat],
  [Mode.SEASON]: [CrossServiceRank, CrossServeFireRank],
};
