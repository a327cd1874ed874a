import { GameDataConfig } from '../../../core/GameDataConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { BuildData } from '../../../home/BuildData';
import { TechLogic } from '../../../home/tech/TechLogic';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { HeroData } from '../../heroes/HeroData';
import { HeroLogic } from '../../heroes/HeroLogic';
import { press } from '../shared/press';
import { soulsToActivate } from './unitIcon';
import type { MissingHero, Mode, Unit } from './unitList';

const ACADEMY_FIRST_TEXT = 209026;
const ITEM = 3;

/** Shows how many of the needed souls the player has. A tap shows where to get more. */
export function suiNum(bar: UiOf<'Hero3/HeroUI.com_suiBar'>, row: MissingHero): void {
  const needed = soulsToActivate(row);
  bar.getChild('bar_frag').max = needed;
  bar.getChild('bar_frag').value = CharData.getResValue(row.needSoul);
  ComSlot.setComSlot(bar.getChild('com_slot'), `${ITEM}:${row.needSoul}:0`).setOnClick(false).setCountryVisible(false);
  for (const name of ['com_slot', 'btn_add'] as const) {
    press(bar.getChild(name), bar, () => showSource(`${ITEM}:${row.needSoul}:${needed}`));
  }
}

/**
 * Activates a hero for his souls, or a troop type for its cost. If something is missing, shows where to get it. `leave`
 * closes the window before another screen opens.
 */
export function activate(mode: Mode, unit: Unit, leave: () => void): void {
  if (mode === 'troop') {
    activateTroops(unit as ArmyClassData, leave);
    return;
  }
  const { id, needSoul } = unit as MissingHero;
  const needed = soulsToActivate(unit as MissingHero);
  if (CharData.getResValue(needSoul) >= needed) HeroLogic.sendCompositeReq(id);
  else HeroData.getNeedItemFrom(needSoul, needed);
}

/**
 * Activates a troop type, which needs an item or a technology. If the player has neither, shows where to get the item
 * or, for troops that no item activates, opens the technology.
 */
function activateTroops(troop: ArmyClassData, closeWindow: () => void): void {
  const costs = CampData.inst.beActived(troop.armyData);
  if (CampData.inst.canActive(costs)) {
    CampLogic.sendActiveSoldier(troop.id);
    return;
  }
  const missingItem = costs.find((cost) => cost.itemType === ITEM && CharData.getResValue(cost.itemId) < cost.itemNum);
  if (missingItem) {
    HeroData.getNeedItemFrom(missingItem.itemId, missingItem.itemNum);
    return;
  }
  const needsOnlyTechnology = costs.length === 1;
  if (!needsOnlyTechnology) return;
  const [{ itemId: technologyStep }] = costs;
  openTechnology(technologyStep, closeWindow);
}

/** Opens the technology that activates troops, if the player has the academy and has reached this part of its tree. */
function openTechnology(technologyStep: number, closeWindow: () => void): void {
  const technology = TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, technologyStep)?.parent ?? 0;
  const treeRoot = TechLogic.getRoodID(technology);
  const academy = BuildData.getBuildInfoByBuildID(GameDataConfig.BUILD_ID_XUE_YUAN);
  const isReachable = !!academy && !academy.isLockBuild && TechLogic.isTechRootUnlock(treeRoot);
  if (!isReachable) {
    prompt(ACADEMY_FIRST_TEXT);
    return;
  }
  closeWindow();
  openPanel(PanelManageIdx.TECH_DLG, { techID: treeRoot, uplevelTechID: technology });
}
