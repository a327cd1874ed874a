import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { thenGuideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import type { PointerInfo } from '../../engine/Input';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { PropertySLogic } from '../../player/PropertySLogic';
import { layer } from '../../ui/framework/layer';
import { treeRow } from './TechTrees';
import { isMet } from './techConditions';
import { TechLogic } from './TechLogic';
import { troopOf, TROOPS_TYPE } from './techTroops';
import { Direction, layTree, type PlacedTech, type TreeLine } from './treeLayout';

/** Height of a technology in the tree, with the gap below it. */
const ITEM_HEIGHT = 177;
const SCROLL_MS = 500;
const NO_TROOPS_TEXT = 110247;

enum State {
  OPEN,
  RESEARCHING,
  LOCKED,
}

/** Pages of the controller "c_lock" of a line. */
enum LineLook {
  DARK,
  BRIGHT,
}

/** Drawing order: technologies cover lines, and lines of reached conditions cover the other lines. */
enum Order {
  LOCKED = 1,
  REACHED,
  TECHNOLOGY,
}

/**
 * View of a technology tree, with lines between technologies that depend on each other. `show` places the technologies
 * and lines of a tree, and `update` shows the player's progress.
 */
export class TechTree {
  private items: { tech: PlacedTech; view: UiOf<'Tech/TechTree_Single2'>; researchMark: UiObject }[] = [];
  private lines: { line: TreeLine; view: UiOf<'Tech/TechTree_Line'> }[] = [];

  /**
   * Layer of the objects without animation, cached as a texture. Animated objects are in `moving`, which is above this
   * layer.
   */
  private readonly still = layer('tree');
  private readonly moving = this.range.getChild('com_range_uplevel');

  constructor(private readonly range: UiOf<'Tech/Tech.com_range'>) {
    range.addChildAt(this.still, 0);
    this.still.node.cacheAsTexture(true);
  }

  /**
   * Shows a tree from its top. With `target`, then scrolls to this technology and opens its window, unless
   * `opensTarget` is false.
   */
  show(root: number, target = 0, opensTarget = true): void {
    this.clear();
    // Requests the costs and durations with the player's bonuses.
    PropertySLogic.sendUpdateTechInfo(root);
    const { x, width } = this.range.getChild('gra_star_pos');
    const { techs, lines } = layTree(
      TechLogic.data.getTechTree(root),
      { x, width },
      (id) => treeRow(id)?.pretech ?? '',
    );
    for (const line of lines) this.addLine(line);
    for (const tech of techs) this.addTech(tech);
    const lowestEdge = Math.max(0, ...techs.map(({ y }) => y + ITEM_HEIGHT / 2));
    // The player can scroll as far as this layer, which contains the technologies, reaches.
    this.still.setSize(this.range.width, lowestEdge);
    this.update();
    this.range.scrollPane!.posY = 0;
    this.scrollToTech(target, opensTarget);
  }

  private addLine(line: TreeLine): void {
    const view = UiPackage.createComponent('Tech/TechTree_Line')!;
    view.setPage('c_dir', line.direction);
    if (line.direction !== Direction.BELOW) view.width = line.width;
    view.setXY(line.x, line.y);
    this.still.addChild(view);
    this.lines.push({ line, view });
  }

  /** Adds a technology. A tap opens its window; a tap on its button opens the troops that it improves. */
  private addTech(tech: PlacedTech): void {
    const view = UiPackage.createComponent('Tech/TechTree_Single2')!;
    view.name = `tech_${tech.techID}`;
    view.setXY(tech.x - view.width / 2, tech.y - view.height / 2);
    view.getChild('com_icon').getChild('lod_icon').url = ResConfig.getTechTreeIconUrl(tech.techID);
    view.getChild('text_name').text = treeRow(tech.techID)?.name ?? '';
    view.onClick(this, () => openPanel(P.TECH_UPLEVEL_WND, { techID: tech.techID }, thenGuideDone()));
    view.getChild('btn_solider').onClick(this, (event: PointerInfo) => {
      event.stop();
      openTroops(tech.techID);
    });
    view.sortingOrder = Order.TECHNOLOGY;
    this.still.addChild(view);
    const researchMark = this.moving.addChild(UiPackage.createComponent('Tech/TechTree_Single2_Uplevel')!);
    researchMark.setXY(view.x, view.y);
    this.items.push({ tech, view, researchMark });
  }

  /** Scrolls to a technology. Until that is done, the player can neither scroll nor tap. */
  private scrollToTech(target: number, opensWindow: boolean): void {
    const item = this.items.find(({ tech }) => tech.techID === target);
    if (!item) return;
    this.range.touchable = false;
    const arrive = () => {
      this.range.touchable = true;
      if (opensWindow) openPanel(P.TECH_UPLEVEL_WND, { techID: target });
    };
    const pane = this.range.scrollPane!;
    const posY = Math.min(Math.max(item.tech.y - ITEM_HEIGHT / 2, 0), pane.maxY);
    Tween.to(pane, { posY }, SCROLL_MS, Ease.linear, Callback.of(null, arrive));
  }

  /** Shows which technologies are researched, running or locked. Lines to researched conditions become bright. */
  update(): void {
    const { data } = TechLogic;
    for (const { line, view } of this.lines) {
      const isReached = data.getTechLevel(line.techID) >= line.level;
      view.setPage('c_lock', isReached ? LineLook.BRIGHT : LineLook.DARK);
      view.sortingOrder = isReached ? Order.REACHED : Order.LOCKED;
    }
    for (const { tech, view, researchMark } of this.items) {
      const { techLevel, upEndtime } = data.getTech(tech.techID);
      const isRunning = upEndtime > 0;
      const improvesTroops = troopOf(tech.techID) !== 0;
      view.setPage('c_level', techLevel >= tech.techMaxLevel);
      view.getChild('text_speed').text = `${techLevel}/${tech.techMaxLevel}`;
      view.setPage('cState', stateOf(tech.techID));
      researchMark.visible = isRunning;
      view.setPage('c_solider', improvesTroops);
      view.getChild('btn_solider').title = TemplateReader.getLanguageById(techLevel ? Text.TROOPS_PAGE : Text.PREVIEW);
    }
  }

  clear(): void {
    Tween.clearAll(this.range.scrollPane!);
    this.range.touchable = true;
    for (const { view } of [...this.items, ...this.lines]) view.dispose();
    for (const { researchMark } of this.items) researchMark.dispose();
    this.items = [];
    this.lines = [];
  }
}

/**
 * Whether a technology is locked because a building or another technology is missing. Missing resources do not lock a
 * technology.
 */
const isLocked = (techID: number): boolean =>
  !TechLogic.data.getTechLevel(techID) &&
  TechLogic.getTechUnlockNeed(techID, 1).some((need) => !('itemID' in need) && !isMet(need));

function stateOf(techID: number): State {
  if (TechLogic.data.getTech(techID).upEndtime) return State.RESEARCHING;
  return isLocked(techID) ? State.LOCKED : State.OPEN;
}

/** Opens the troops that a technology improves, if the barracks are open to the player. */
function openTroops(techID: number): void {
  if (FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP))
    openPanel(P.HERO_CAMP_UI, { type: TROOPS_TYPE, selectID: troopOf(techID) });
  else prompt(NO_TROOPS_TEXT);
}
