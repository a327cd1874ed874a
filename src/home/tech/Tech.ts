import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { buildingName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { bonusPercent } from '../../player/bonusSources';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import type { TechTreeData } from '../panelRecords';
import { treeRow } from './TechTrees';
import { TechLogic } from './TechLogic';
import { rootOf } from './techRules';
import { TechTree } from './TechTree';

const RESEARCH_SPEED_TEXT = 702196;
const OPENS_AT_TEXT = 702101;
/** Key of the bonus on the speed of research. */
const BONUS = D.PROPENTY_S_TYPE_RT + D.PROPERTY_VALUE_TYPE_PERCENTAGE;

/** Pages of the controller "c_show" in the row of a technology tree. */
enum Show {
  STARS,
  NO_STARS,
  LOCKED,
}

/**
 * Dialog of the academy: a list with all technology trees, and beside it the chosen tree. `TechTree` draws that tree
 * and handles the taps on its technologies.
 */
export class Tech extends QF_Dialog<'Tech/Tech'> {
  /** Ids of the technology trees. */
  private roots: number[] = [];
  private readonly tree = new TechTree(this.view.getChild('com_range'));
  private readonly list = this.view.getChild('lst_tech');

  constructor() {
    super('Tech/Tech');
    this.list.setRenderer(this, this.drawRoot);
    this.list.on('clickitem', this, () => this.tree.show(this.roots[this.list.selectedIndex]));
    this.view.getChild('btn_add').onClick(this, () =>
      openPanel(P.COMMON_PROPERTY_S_INFO, {
        type: BONUS,
        strTitle: TemplateReader.getLanguageById(RESEARCH_SPEED_TEXT),
      }),
    );
  }

  /** Opens with the technology or the tree that `record` names, otherwise with the running research. */
  override onDisplay(record: TechTreeData | null = null): boolean {
    super.onDisplay(record);
    this.roots = TechLogic.data
      .getTechTreeRoot()
      .sort((a, b) => rank(a) - rank(b) || (treeRow(a)?.order ?? 0) - (treeRow(b)?.order ?? 0));
    const { tree, tech, opensTech } = targetOf(record);
    const selected = Math.max(0, this.roots.indexOf(tree));
    this.list.numItems = this.roots.length;
    this.list.selectedIndex = selected;
    this.list.scrollToView(selected);
    this.tree.show(this.roots[selected], tech, opensTech);
    this.showBonus();

    const updateSoon = () => timer.callLater(this, this.update);
    GameEventManager.on(E.TECH_UPDATE, this, this.update);
    // A new level of the academy can unlock trees and technologies.
    GameEventManager.on(E.BUILD_UPDATE, this, updateSoon);
    GameEventManager.on(E.BUILD_OPEN_BUILD_UPLEVEL, this, () => this.closeInterface());
    GameEventManager.on(E.HERO_TRAIN_UPDATA, this, updateSoon);
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroUpSkillReq, this, updateSoon);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.tree.clear();
  }

  update(): void {
    this.list.numItems = this.roots.length;
    this.tree.update();
    this.showBonus();
  }

  private showBonus(): void {
    this.view.getChild('btn_add').title =
      `${TemplateReader.getLanguageById(RESEARCH_SPEED_TEXT)}: ${ComFunConfig.frameValue(bonusPercent(BONUS))}%`;
  }

  /** Shows a technology tree: how much of it is researched or, if it is locked, which building it needs. */
  private drawRoot(index: number, item: UiOf<'Tech/Tech.lst_tech_item'>): void {
    const root = this.roots[index];
    const { data } = TechLogic;
    const isOpen = TechLogic.isTechRootUnlock(root);
    const stars = data.getTechStarLevel(root);
    const percent = data.getTechPercent(root);
    item.name = `root_${root}`;
    item.getChild('com_star').setPage('c_star', stars);
    item.setPage('c_show', showPage(isOpen, stars));
    const isForWar = !!treeRow(root)?.scope;
    item.setPage('c_type', isForWar);
    const isResearching = data.getTechTree(root).some(({ techID }) => data.getTech(techID).upEndtime);
    item.setPage('c_uplevel', isResearching);
    item.getChild('text_name').text = treeRow(root)?.name ?? '';

    const bar = item.getChild('bar_progress');
    bar.visible = isOpen;
    bar.max = 100;
    bar.value = percent;
    item.getChild('text_des').text = percent >= 100 ? 'MAX' : `${percent}%`;
    item.getChild('text_lock').text = neededBuildingText(root);
  }
}

interface Target {
  /** Id of the tree to open; 0 for the first one. */
  tree: number;
  /** Id of the technology to scroll to; 0 for none. */
  tech: number;
  opensTech: boolean;
}

/**
 * What the dialog shows first. `uplevelTechID` names a technology, whose window opens too, unless `isOnlyTween` is set.
 * `techID` only names a tree. Without both, shows the running research.
 */
function targetOf(record: TechTreeData | null): Target {
  const linkedTech = Number(record?.uplevelTechID);
  if (linkedTech) return { tree: rootOf(linkedTech), tech: linkedTech, opensTech: !record?.isOnlyTween };
  const linkedTree = Number(record?.techID);
  if (linkedTree) return { tree: linkedTree, tech: 0, opensTech: false };
  // If several technologies are being researched, the one with the lowest id is shown.
  const running = [...TechLogic.data.m_mapData.values()].filter(({ upEndtime }) => upEndtime > 0);
  const [tech = 0] = running.map(({ techID }) => techID).sort((a, b) => a - b);
  return { tree: rootOf(tech), tech, opensTech: false };
}

function showPage(isOpen: boolean, stars: number): Show {
  if (!isOpen) return Show.LOCKED;
  return stars ? Show.STARS : Show.NO_STARS;
}

/** Says which building opens a technology tree. */
function neededBuildingText(root: number): string {
  const need = TechLogic.getTechUnlockNeed(root).findLast((condition) => 'buildID' in condition);
  return need && 'buildID' in need
    ? TemplateReader.getLanguageById2(OPENS_AT_TEXT, need.buildLevel, buildingName(need.buildID))
    : '';
}

/** Sort order of the technology trees: open trees first, then locked trees, then completed trees. */
function rank(root: number): number {
  if (!TechLogic.isTechRootUnlock(root)) return 2;
  const isCompleted = TechLogic.data.getTechPercent(root) >= 100;
  return isCompleted ? 3 : 1;
}
