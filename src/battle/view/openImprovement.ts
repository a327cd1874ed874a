import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';

/** Tabs of the heroes' window in which the weak points of heroes and troops can be improved. */
const HERO_TABS: Record<string, Record<string, number>> = {
  herolv: { tab: 1, selectLowlevel: 1 },
  heroskill: { tab: 2, selectLowSkLevel: 1 },
  herorank: { tab: 3, selectLowupgrade: 1 },
  herostar: { tab: 4, selectLowstar: 1 },
  herotalent: { tab: 6, selectTalent: 1 },
  armylv: { type: 1, tab: 1, selectLowlevel: 1 },
};

// Pages of the temple window
const WEAPONS_PAGE = 0;
const BEASTS_PAGE = 1;

/** Opens the panel in which the player can improve a weak point that he has chosen after a defeat. */
export function openImprovement(weakPoint: string, battle: BattleData): void {
  const heroTab = HERO_TABS[weakPoint];
  if (heroTab) {
    const heroes = battle.attArr.filter((unit) => unit.type === BattleConfig.UNIT_TYPE_HERO);
    openPanel(PanelManageIdx.HERO_CAMP_UI, { ...heroTab, getHeroArray: heroes.map((unit) => unit.defId) });
    return;
  }
  switch (weakPoint) {
    case 'daily':
      openPanel(PanelManageIdx.TASK_DLG);
      break;
    case 'ridelv':
      openPanel(PanelManageIdx.TEMPLE_INFO, { idx: BEASTS_PAGE });
      break;
    case 'godweapen':
      openPanel(PanelManageIdx.TEMPLE_INFO, { idx: WEAPONS_PAGE });
      break;
    case 'buildingboom':
      openPanel(PanelManageIdx.HOME_BOOM);
      break;
    case 'equipment':
      ManageBasis.classes.EquipData.inst.jumpSetEquip();
      break;
    case 'strong': {
      const { ActivityLogic } = ManageBasis;
      const activity = ActivityLogic.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_GETTINGSTRONGER);
      if (activity)
        openPanel(ActivityLogic.getPanelIDByActID(activity.activityId), { defaultActID: activity.activityId });
      break;
    }
  }
}
