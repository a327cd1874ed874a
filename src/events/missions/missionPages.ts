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

/** Shown and hidden by the window, which hands over nothing else but the chapter. */
type MissionPage = new (chapter?: number) => Page;

/** The page of each tab, from the first on. */
export const MISSION_PAGES: Record<Mode, MissionPage[]> = {
  [Mode.CHAPTERS]: [
    ServerMissionHero,
    ServerMissionLegion,
    ServerMissionNpcAtk,
    ServerMissionGodHero,
    ServerMissionDynasty,
  ],
  [Mode.LATER_ROUNDS]: [ServerMissionDevil, ServerMissionDynasty],
  [Mode.SEASON_AHEAD]: [CrossServicePreheat],
  [Mode.SEASON]: [CrossServiceRank, CrossServeFireRank],
};
