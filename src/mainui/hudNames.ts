import { getActRedByDefineId, isShowRedDot_LimitedTimeGift } from '../activity/activityDots';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityShowType } from '../activity/ActivityShowType';
import { ActivitySignLogic } from '../activity/ActivitySignLogic';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { RechargeTab } from '../core/RechargeTab';
import { PalaceData } from '../court/PalaceData';
import { TimeAxisLogic } from '../events/TimeAxisLogic';
import { AuctionData } from '../shop/auction/AuctionData';
import { VipData } from '../shop/vip/VipData';
import { MailLogic } from '../social/MailLogic';
import { WorldMapData } from '../worldmap/WorldMapData';
import {
  gettingStronger,
  hasMissionOrSeasonDot,
  openCampaignRewards,
  openFourServerWar,
  openGettingStronger,
} from './hudOpenings';
import { IsShowKingPalaceRedPiont } from '../court/kingsTreasure';
import { IsShowVisitRed } from '../court/palaceDots';
import { KingMissions } from '../events/KingMissions';

// The game features that have an icon or a shortcut on the main interface, such as "mail" or "auction". `HUD_FUNCTIONS`
// lists them by name: what a tap opens, and when there is a red dot. The icons themselves are drawn by `FunctionIcon`
// and `PlayerHeadIcon`. Names that a game feature gets here are also used by the tutorial.

/** Value of `tab` for the temple: the page of the war drum. */
const DRUM_TAB = 3;
/** Value of `tab` for the rating window, which otherwise opens only at certain occasions. */
const OPENED_BY_PLAYER = -1;

/** A game feature that can have an icon or shortcut on the main interface. */
interface HudFunction {
  id: F;
  /** The panel that a tap opens. Game features without a panel use `open`, or do nothing. */
  panel?: P;
  /** Values for the panel's record. */
  fields?: () => Record<string, unknown> | null;
  /** Whether the opened panel ends the current step of the tutorial. */
  guided?: boolean;
  open?: () => void;
  /** Whether the icon has a red dot. */
  red?: () => boolean;
}

const hasDotInPage = (kind: ActivityShowType) => () =>
  ActivityLogic.inst.getActionList(kind).some((id) => ActivityLogic.isShowRedDot(id));

/** The game features by name. The tutorial, the red dots and the flying icons use the same names. */
export const HUD_FUNCTIONS: Record<string, HudFunction> = {
  mail: { id: F.MAIL, panel: P.MAIL_WND, guided: true, red: () => MailLogic.isShowRedDot() },
  serverMission: { id: F.SERVER_MISSION, panel: P.SERVER_MISSION, red: hasMissionOrSeasonDot },
  rank: { id: F.ALL_RANK, panel: P.TOTAL_RANK },
  drum: { id: F.TEMPLE_DRUM, panel: P.TEMPLE_TEMPLE, fields: () => ({ tab: DRUM_TAB }) },
  welfare: { id: F.WELFARE, panel: P.WELFARE, red: hasDotInPage(ActivityShowType.WELFARE) },
  ACTIVITY7: { id: F.ACTIVITY7, panel: P.ACTIVITY7, red: hasDotInPage(ActivityShowType.ACTIVITY7) },
  ACTIVITY8: { id: F.ACTIVITY8, panel: P.ACTIVITY8, red: hasDotInPage(ActivityShowType.ACTIVITY8) },
  ACTIVITY9: { id: F.ACTIVITY9, panel: P.ACTIVITY9, red: hasDotInPage(ActivityShowType.ACTIVITY9) },
  sign: {
    id: F.ACTIVITY_SIGN,
    panel: P.WELFARE,
    fields: () => ({ panelID: ACTIVITY_TAB.ACTIVITY_SIGN_DAY }),
    red: () => ActivitySignLogic.isShowRedDot(),
  },
  activity: { id: F.ACTIVITY, panel: P.ACTIVITY, red: hasDotInPage(ActivityShowType.ACTIVITY) },
  lineup: {
    id: F.GETTINGSTRONGER,
    open: openGettingStronger,
    red: () => ActivityLogic.isShowRedDot(gettingStronger()?.activityId ?? 0),
  },
  MonthlyCard: { id: F.RECHARGE_CARD, panel: P.RECHARGE_DLG, fields: () => ({ tab: RechargeTab.CARDS }) },
  vip: {
    id: F.RECHARGE_AND_VIP,
    panel: P.RECHARGE_DLG,
    fields: () => ({ tab: RechargeTab.VIP }),
    red: () => VipData.inst.isShowRedDot(),
  },
  auction: { id: F.AUCTION, panel: P.AUCTION, red: () => AuctionData.inst.AuctionRedShow() },
  triggerGift: { id: F.TRIGGERGIFT, panel: P.TRIGGER_GIFT },
  instance_XB_Shop: { id: F.INSTANCE_XB_SHOP, panel: P.INSTANCE_XB_SHOP },
  Npc_Counter_Attack: { id: F.NPC_COUNTER_ATTACK, panel: P.NPC_COUNTERATTACK },
  Palace: {
    id: F.PALACE,
    panel: P.PALACE_MAIN,
    red: () =>
      PalaceData.inst.IsShowIdleRed() ||
      IsShowVisitRed() ||
      IsShowKingPalaceRedPiont() ||
      PalaceData.inst.getMinisterPowerRed(),
  },
  Treasure: { id: F.SHOP_TREASURE, panel: P.LEGION_BAOKU, guided: true },
  RecruitGift: {
    id: F.ACTIVITY_RECRUIT_GIFT,
    panel: P.ACTIVITY_RECRUIT_GIFT,
    red: () => isShowRedDot_LimitedTimeGift(),
  },
  FollowGifts: { id: F.FOLLOW_QUILLO_GET_GIFTS, panel: P.FOLLOW_QUILLO_GIFTS },
  LegionCitywar: { id: F.MAP_CITY_FIGHTING, panel: P.LEGION_CITY_WAR },
  Act_TPCW: {
    id: F.ACTIVITY_TPCW,
    panel: P.ACTIVITY_TIMELIMIT_ACT,
    red: () => getActRedByDefineId(ActivityDefineType.ACTIVITY_TPCW),
  },
  Act_YXLZ: {
    id: F.ACTIVITY_YXLZ,
    panel: P.ACTIVITY_GOD_WILL_CHALLENGE_TOTAL,
    red: () => getActRedByDefineId(ActivityDefineType.ACTIVITY_YXLZ),
  },
  MapStar: { id: F.MAP_STAR, open: openCampaignRewards, red: () => WorldMapData.IsRewardsRedPoint() },
  KingMission: { id: F.KING_MISSION, panel: P.EVENT_KING_MISSION_RANK, red: () => KingMissions.isShowRedDot() },
  CustomerService: { id: F.CUSTOMER_SERVICE, panel: P.CUSTOMER_SERVICE },
  ActivityCalendar: { id: F.ACTIVITY_CALENDAR, red: () => TimeAxisLogic.isShowRedDot() },
  DynastyHegmony: { id: F.DYNASTY_HEGMONY, open: () => ManageBasis.classes.HegemonyScene.enter() },
  DynastyHegmony2: { id: F.DYNASTY_HEGMONY2, open: openFourServerWar },
  WellCommentGift: { id: F.WELL_COMMENT_GIFT, panel: P.COMMON_WELL_COMMENT, fields: () => ({ tab: OPENED_BY_PLAYER }) },
};

const names = new Map<number, string>(Object.entries(HUD_FUNCTIONS).map(([name, { id }]) => [id, name]));

export function isShowRedDot(name: string): boolean {
  return !!(Object.hasOwn(HUD_FUNCTIONS, name) && HUD_FUNCTIONS[name].red?.());
}

export function nameOfFunction(id: number): string | undefined {
  return names.get(id);
}

/**
 * Opens the game feature to which a button of the main interface belongs, by the button's name. Returns false if there
 * is none. `tab`: the tab that the panel opens with, if the tutorial has set one.
 */
export function openByName(name: string, tab?: number): boolean {
  const feature = Object.hasOwn(HUD_FUNCTIONS, name) ? HUD_FUNCTIONS[name] : undefined;
  if (!feature) return false;
  if (feature.open) {
    feature.open();
  } else if (feature.panel) {
    const fields = { ...(tab ? { tab } : {}), ...feature.fields?.() };
    // If a step of the tutorial asks for this panel, the step ends when the panel has opened.
    openPanel(feature.panel, fields, feature.guided ? thenGuideDone() : null);
  }
  return true;
}
