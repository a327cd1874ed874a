import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';

/** Panels that cover the city. */
const COVERING = new Set<number>([
  P.PLAYER_HEAD,
  P.ACTIVITY_ONLINE_REWARD,
  P.ACTIVITY_THREE_DAY_TARGET,
  P.ACTIVITY_LIMITED_TIME_SIGN,
  P.ACTIVITY_LIMITED_TIME_SIGN_TIP,
  P.ACTIVITY_PAY_FIRST,
  P.ACTIVITY_RANK,
  P.ACTIVITY_RECRUIT,
  P.ACTIVITY_RECRUIT_RECORD,
  P.ACTIVITY_LEGION_RANK,
  P.ACTIVITY_MAGIC_ARMY_ATTACK_CITY,
  P.ACTIVITY_GOD_WILL_CHALLENGE,
  P.ACTIVITY_TIMELIMIT_ACT,
  P.COMMON_PLAYER_INFORMATION,
  P.GUIDE_MISSION_DETAIL,
  P.SERVER_MISSION,
  P.ACTIVITY_RECRUIT_GIFT,
  P.LEGION_BAOKU,
  P.ACTIVITY_HERO_RECRUIT,
]);

/** Whether an open panel covers the city, so that its animations can be hidden. */
export const isCityCovered = (): boolean =>
  ManageBasis.PanelManage.getShowPanelArr().some(({ panelID }) => COVERING.has(panelID));
