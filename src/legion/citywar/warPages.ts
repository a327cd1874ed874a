/*
 * Describes the war window's pages as a table, so that a page can be listed, marked and built from
 * its entry alone. Loading the table builds no page, because each entry holds functions that do
 * their work when called. The red dot checks read shared legion and city state and need no page.
 */
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx as F } from '../../core/FunctionManageIdx';
import { type TextId } from '../../core/texts';
import type { Page } from '../../ui/framework/Page';
import { CityData } from '../../worldmap/CityData';
import { LegionCityWar_TF } from '../crusade/LegionCityWar_TF';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { LegionMissionDaily } from '../missions/LegionMissionDaily';
import { LegionMap } from '../territory/LegionMap';
import { LEGION_CITY_WAR_TAB as Tab } from './LEGION_CITY_WAR_TAB';
import { LegionCityWar_ZP } from './LegionCityWar_ZP';
import { NpcAtkList } from './NpcAtkList';

/** A page of the window for the legion's wars, which is listed when the player has unlocked its function. */
export interface Entry {
  tab: Tab;
  functionId: number;
  icon: string;
  help: TextId;
  /**
   * Each call constructs a new page, and its constructor already looks up and wires the view's
   * children.
   */
  make: () => Page;
  /**
   * Evaluated afresh on each call, so the answer follows the current state and must not depend on
   * `make` having run.
   */
  hasRedDot: () => boolean;
}

/** The pages of the window for the legion's wars. */
export const ENTRIES: readonly Entry[] = [
  {
    tab: Tab.MAP,
    functionId: F.LEGION_CITYWAR_MAP,
    icon: 'img_Shapan',
    help: 9900132,
    make: () => new LegionMap(),
    hasRedDot: () => LegionLogic.isHarvestShowRedDot(),
  },
  {
    tab: Tab.MJGC,
    functionId: F.LEGION_NPC_ATTACK,
    icon: 'img_Mojun',
    help: 9900205,
    make: () => new NpcAtkList(),
    // An elite siege counts only while city fighting is open, a different function from this
    // entry's own; the demon army's dot counts regardless.
    hasRedDot: () =>
      (CityData.inst.getEliteSiege() && FunctionManage.inst.IsOpen(F.MAP_CITY_FIGHTING)) ||
      CityData.inst.ShowDemonArmyRedPoint(),
  },
  {
    tab: Tab.MISSION,
    functionId: F.LEGION_CITYWAR_MISSION,
    icon: 'img_citywar',
    help: 9900180,
    make: () => new LegionMissionDaily(),
    hasRedDot: () => LegionData.isMissionDailyShowRedDot(),
  },
  {
    tab: Tab.TF,
    functionId: F.LEGION_CRUSADE,
    icon: 'icon_crusade',
    help: 9900204,
    make: () => new LegionCityWar_TF(),
    // News of a crusade has an icon instead.
    hasRedDot: () => !LegionLogic.getTFShowBubbleState() && LegionLogic.isTFShowRedDot(),
  },
  {
    tab: Tab.ZP,
    functionId: F.LEGION_TURNTABLE,
    icon: 'img_Zhuanpan',
    help: 9900206,
    make: () => new LegionCityWar_ZP(),
    // Passes no number of draws, whereas the page itself asks separately for 1 and 10.
    hasRedDot: () => LegionData.isZhuanpanShowRedDot(),
  },
];
