/*
 * Describes two wars between servers to their common base class, `ServerWarPage`, each through one
 * object of settings and callbacks. Times, contestants and results are passed as functions, so
 * they are read when asked for and not fixed at construction. The season war combines an activity
 * record with the fight data of `DynastyLogic`, while the other war takes both from
 * `FourServerWarLogic`. Only the season war adds a listener of its own.
 */
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { EventTab } from '../core/panelTabs';
import { Text } from '../core/texts';
import { DynastyLogic } from '../court/DynastyLogic';
import { Family } from '../fieldmap/sides';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { FlagOf } from '../pvp/season/serverFlag';
import { CharData } from '../player/CharData';
import { ServerWarPage } from './ServerWarPage';

const IN_SEASON_TEXT = 9900194;
const OF_FOUR_TEXT = 9900246;

/**
 * Looked up anew at each call. The activity can be missing, so the callers use `?.` and a
 * fallback.
 */
const seasonWar = () => ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE);

/** The king war between servers, which is held in a season (contest of four servers). */
export class EveCrossServerDynasty extends ServerWarPage {
  constructor() {
    // Allowed before `super` because it doesn't touch `this`. The callbacks below keep using this
    // one instance.
    const { inst } = DynastyLogic;
    super({
      eventId: EventTab.WAR_OF_SERVERS,
      picture: ResConfig.getDynastyBg(),
      family: Family.SEASON,
      rewardType: GameDataConfig.RANK_AWARD_TYPE_116,
      rewardWindowParam: '',
      updateEvents: [GameEventType.DYNASTY_LOGIC_UPDATE, GameEventType.ACTIVITY_UPDATE],
      help: () => (CrossServerLogic.inst.isCrossService() ? IN_SEASON_TEXT : Text.KING_WAR_HELP),
      isHeld: () => !!seasonWar(),
      // Without an activity, the question is asked for id 0.
      hasActivityBegun: () => ActivityLogic.inst.isStart(seasonWar()?.activityId ?? 0),
      // Only the first group takes part; if it is missing, the list is empty.
      contestants: () => inst.m_data.aryGroup[0] ?? [],
      atPlace: (place) => inst.getDataByRank(place),
      flagOf: ({ serverId }) => CrossServerLogic.inst.getServiceFlatInfo(serverId),
      flagType: FlagOf.SERVER,
      withTag: false,
      fightStart: () => inst.getStarTime(),
      fightEnd: () => inst.getEndTime(),
      // The end comes from the activity, not from the fight, and is 0 while there is no activity.
      resultsEnd: () => seasonWar()?.endTime ?? 0,
      requestServers: DynastyLogic.sendGetFactionsInfoReq,
    });
  }

  override onDisplay(): boolean {
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.onActivity);
    return super.onDisplay();
  }

  /**
   * Requests the participants again when the activity of the war changes: a new date may also mean new participants.
   */
  private onActivity(changed?: { activityId: number }): void {
    // An event without data requests nothing. If the war has activity 12, a change of 12 sends the
    // request and a change of 15 doesn't. Without a war the right side is undefined, which equals
    // no id.
    if (changed && changed.activityId === seasonWar()?.activityId) DynastyLogic.sendGetFactionsInfoReq();
  }
}

/** The war between all four servers. */
export class EveFourServerWar extends ServerWarPage {
  constructor() {
    const { inst } = FourServerWarLogic;
    super({
      eventId: EventTab.WAR_OF_FOUR_SERVERS,
      picture: ResConfig.getFactionBg('bg_FourKingWar'),
      background: ResConfig.getActivityOpenBg('img_bg10'),
      family: Family.FOUR_SERVERS,
      rewardType: GameDataConfig.RANK_AWARD_TYPE_49,
      rewardWindowParam: 'type_2',
      updateEvents: [GameEventType.DYNASTY_LOGIC_UPDATE, GameEventType.FOUR_SERVER_WAR_UPDATE],
      help: () => OF_FOUR_TEXT,
      isHeld: () => inst.isOpen(),
      // The first second counts as begun: at a start of 1000, a time of 1000 gives true and 999
      // gives false.
      hasActivityBegun: () => CharData.time >= inst.getActStarTime(),
      contestants: () => inst.m_data.aryGroup[0] ?? [],
      atPlace: (place) => inst.getDataByRank(place),
      // The last digit of `areaId` is the number of the server's starting area, from 1.
      flagOf: ({ areaId = 1, serverId }) => inst.getServiceFlatInfo((areaId % 10) - 1, serverId),
      flagType: FlagOf.SERVER,
      withTag: true,
      // The fight has its own start and end, apart from those of the whole activity used above and
      // below.
      fightStart: () => inst.getStarTime(),
      fightEnd: () => inst.getEndTime(),
      resultsEnd: () => inst.getActEndTime(),
      requestServers: FourServerWarLogic.sendGetFactionsInfoReq,
    });
  }
}
