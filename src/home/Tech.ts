/*
 * Shows the academy dialog, a list of technology trees next to the content of the selected one.
 * Opening it sorts the roots, picks the tree and technology to show and then subscribes to events,
 * which refresh the view through `update` or close it. Row drawing, clicks and selection all use a
 * row index into `roots`, so that array has to be filled before the list gets its count.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { buildingName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { bonusPercent } from '../player/bonusSources';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import type { TechTreeData } from './panelRecords';
import { treeRow } from './TechData';
import { TechLogic } from './TechLogic';
import { rootOf } from './techRules';
import { TechTree } from './TechTree';

const RESEARCH_SPEED_TEXT = 702196;
const OPENS_AT_TEXT = 702101;
/**
 * One key serves both the button's percentage and the panel it opens, so the two concern the same
 * bonus.
 */
const BONUS = D.PROPENTY_S_TYPE_RT + D.PROPERTY_VALUE_TYPE_PERCENTAGE;

/** Pages of the controller "c_show" in the row of a technology tree. */
const STARS = 0;
const NO_STARS = 1;
const LOCKED = 2;

/** Sort order of the technology trees: open trees first, then locked trees, then completed trees. */
function rank(root: number): number {
  // The lock is tested first, so a locked tree ranks 2 whatever its progress. An open tree at 99
  // percent ranks 1, at 100 percent 3.
  if (!TechLogic.isTechRootUnlock(root)) return 2;
  return TechLogic.data.getTechPercent(root) < 100 ? 1 : 3;
}

/** Dialog of the academy with all technology trees. */
export class Tech extends QF_Dialog<'Tech/Tech'> {
  /**
   * Sorted only when the dialog opens. A tree that is completed meanwhile keeps its row, and the
   * selected index still means the same tree.
   */
  private roots: number[] = [];
  /**
   * Field initialisers run after `super(...)` has returned, so the base class must have set `view`
   * by then.
   */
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

  override onDisplay(record: TechTreeData | null = null): boolean {
    super.onDisplay(record);
    this.roots = TechLogic.data
      .getTechTreeRoot()
      .sort((a, b) => rank(a) - rank(b) || (treeRow(a)?.order ?? 0) - (treeRow(b)?.order ?? 0));
    // Without a record this is NaN, which is falsy like 0, so the choice below falls through to
    // the other cases.
    const asked = Number(record?.uplevelTechID);
    // With several running researches the lowest id wins; with none this is undefined.
    const running = [...TechLogic.data.m_mapData.values()]
      .filter(({ upEndtime }) => upEndtime > 0)
      .map(({ techID }) => techID)
      .sort((a, b) => a - b)[0];
    // A requested technology comes first. A record that names only a tree gives 0, so running
    // research does not draw the player to another tree. Otherwise running research is the target.
    const target = asked || (record?.techID ? 0 : running);
    // If nothing matches, `indexOf` gives -1, also for NaN, and `Math.max` turns that into the
    // first row.
    const selected = Math.max(0, this.roots.indexOf(target ? rootOf(target) : Number(record?.techID)));
    this.list.numItems = this.roots.length;
    this.list.selectedIndex = selected;
    this.list.scrollToView(selected);
    // The last argument is true only for a technology that the record asks for without
    // `isOnlyTween`; running research chosen by default passes false.
    this.tree.show(this.roots[selected], target, !!asked && !record?.isOnlyTween);
    this.showBonus();
    GameEventManager.on(E.TECH_UPDATE, this, this.update);
    // A new level of the academy can unlock trees and technologies.
    GameEventManager.on(E.BUILD_UPDATE, this, () => timer.callLater(this, this.update));
    // `NeedList` raises this event when the player goes to a needed building, so the dialog makes
    // way.
    GameEventManager.on(E.BUILD_OPEN_BUILD_UPLEVEL, this, () => this.closeInterface());
    GameEventManager.on(E.HERO_TRAIN_UPDATA, this, () => timer.callLater(this, this.update));
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroUpSkillReq, this, () => timer.callLater(this, this.update));
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.tree.clear();
  }

  update(): void {
    // The count is the same as before; assigning it again is what has the rows drawn anew.
    this.list.numItems = this.roots.length;
    this.tree.update();
    this.showBonus();
  }

  private showBonus(): void {
    this.view.getChild('btn_add').title =
      `${TemplateReader.getLanguageById(RESEARCH_SPEED_TEXT)}: ${ComFunConfig.frameValue(bonusPercent(BONUS))}%`;
  }

  private drawRoot(index: number, item: UiOf<'Tech/Tech.lst_tech_item'>): void {
    const root = this.roots[index];
    const { data } = TechLogic;
    const isOpen = TechLogic.isTechRootUnlock(root);
    const stars = data.getTechStarLevel(root);
    const percent = data.getTechPercent(root);
    item.name = `root_${root}`;
    item.getChild('com_star').setPage('c_star', stars);
    // Locked wins over stars, so the star page appears only for an open tree with at least one
    // star.
    item.setPage('c_show', !isOpen ? LOCKED : stars ? STARS : NO_STARS);
    item.setPage('c_type', treeRow(root)?.scope ? 1 : 0);
    item.setPage(
      'c_uplevel',
      data.getTechTree(root).some(({ techID }) => data.getTech(techID).upEndtime),
    );
    item.getChild('text_name').text = treeRow(root)?.name ?? '';
    const bar = item.getChild('bar_progress');
    bar.visible = isOpen;
    bar.max = 100;
    bar.value = percent;
    item.getChild('text_des').text = percent >= 100 ? 'MAX' : `${percent}%`;
    // Of several required buildings, the last in the list is named. Without one, the text stays
    // empty.
    const building = TechLogic.getTechUnlockNeed(root).findLast((need) => 'buildID' in need);
    item.getChild('text_lock').text =
      building && 'buildID' in building
        ? TemplateReader.getLanguageById2(OPENS_AT_TEXT, building.buildLevel, buildingName(building.buildID))
        : '';
  }
}
