import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { buildingName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { BagData } from '../items/BagData';
import { BagLogic } from '../items/BagLogic';
import { itemRow } from '../items/itemRow';
import { nameItem } from '../items/names';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice } from '../ui/widgets/costLine';
import { BuildCell } from './BuildCell';
import { BuildData } from './BuildData';
import { inCity } from './inCity';
import { ManorLogic } from './ManorLogic';
import { canAfford } from './resourcePacks';
import { Obstacle } from './rules';
import { soldItem } from './soldItem';

const HELP_TEXT = 9900240;
/** Value used instead of an obstacle: the construction has not ended yet. */
const RUNNING = -1;
/** In an entry for `ComSlot`, instead of a count. */
const NO_COUNT = -1;
/** Pages of the controller "c_state": what the window shows. */
enum State {
  RESULTS,
  RUNNING_RESULTS,
  NO_RESULTS,
  CONTRACTS,
}

/** Pages of the controller "c_result". The pages after `RUNNING` are for the obstacles, in the order of `Obstacle`. */
enum ResultPage {
  BUILT,
  RUNNING,
}

interface Result {
  land: number;
  build: number;
  /** What prevented the construction: `Obstacle.NONE` if the level was built, `RUNNING` if it is still being built. */
  result: Obstacle | typeof RUNNING;
  levelBefore: number;
  levelAfter: number;
}

/**
 * Window with the results of automatic building, and with the contracts (items) that prolong automatic building. Both are
 * pages of the same window: `updateResults` fills the first one each second, `drawContract` draws the second one.
 */
export class BuildAuotCreateResult extends QF_Window<'Common/Win_automatic_results'> {
  private results: Result[] = [];
  /** The latest entry of the log. Only its obstacle can still hold up automatic building. */
  private newest: Result | undefined;
  private readonly contracts = BagLogic.getBuildAutoCreateItems().map(Number);

  constructor() {
    super('Common/Win_automatic_results');
    const { view } = this;
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    view.getChild('btn_back').onClick(this, () => {
      view.setPage('c_state', State.RESULTS);
      this.update();
    });
    view.getChild('list_item').setRenderer(this, this.drawResult);
    view.getChild('list_item_use').setRenderer(this, this.drawContract);
  }

  /** Shows the results first, even if the list of contracts was open when the window was closed. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.view.setPage('c_state', State.RESULTS);
    this.update();
    for (const name of ['list_item', 'list_item_use'] as const) this.view.getChild(name).scrollToView(0);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateResults);
    for (const type of [E.BUILD_AUTO_CREATE_UPDATE, E.BUILD_UPDATE]) GameEventManager.on(type, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Remembers that the player has seen the results, so that they do not open by themselves. */
  override onHide(): void {
    super.onHide();
    const now = Math.floor(CharData.time);
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_FIRST_VIEW_BUILD_AUTO_CREATE_RESULT, now);
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_POP_VIEW_BUILD_AUTO_CREATE_RESULT, '0');
  }

  private update(): void {
    const { view } = this;
    this.updateResults();
    const hasContractsOpen = view.getController('c_state').selectedIndex === State.CONTRACTS;
    if (!hasContractsOpen) view.setPage('c_state', resultsPage());
    view.getChild('list_item_use').numItems = this.contracts.length;
  }

  /** Lists the running constructions, followed by the log of automatic building, the newest entry first. */
  private updateResults(): void {
    const constructions = BuildData.instance.getLandList().filter(({ upgradeEndTime }) => upgradeEndTime > 0);
    const log = readLog();
    this.newest = log[0];
    const endedEntries = log.filter((entry) => !isAboutRunning(entry, constructions));
    this.results = [...constructions.map(runningResult), ...endedEntries];
    this.view.getChild('list_item').numItems = this.results.length;

    // Shows for how long automatic building continues, in red if it ends before any running construction does.
    const end = BuildData.getAutoCreateEndTime();
    const secondsLeft = Math.max(Math.ceil(end - CharData.time), 0);
    const text = this.view.getChild('text_time');
    text.text = TemplateReader.getLanguageById2(Text.AUTOMATIC_BUILDING, ComFunConfig.frameTime(secondsLeft));
    const nextCompletion = constructions.length
      ? Math.min(...constructions.map(({ upgradeEndTime }) => upgradeEndTime))
      : 0;
    const lastsUntilCompletion = end >= nextCompletion;
    text.color = lastsUntilCompletion ? D.RGB_C_ZiSeManZuLvColor : D.RGB_C_JINGSHIHONGColor;
  }

  /** Shows what was built on a plot, or what prevented it. */
  private drawResult(index: number, row: UiOf<'Common/Win_automatic_results.list_item_item'>): void {
    const entry = this.results[index];
    const { land, build, result, levelBefore, levelAfter } = entry;
    row.setPage('c_result', resultPage(result));
    row.getChild('text_item').text = buildingName(build);
    row.getChild('text_item_before').text = `LV.${levelBefore}`;
    row.getChild('text_item_now').text = `LV.${levelAfter}`;
    const goButton = row.getChild('btn_info');
    // Only the newest obstacle can hold up automatic building, while a building queue is idle.
    goButton.visible = entry === this.newest && result > Obstacle.NONE && ManorLogic.getBuildQueUseNum();
    goButton.offAll(this);
    goButton.onClick(this, () => {
      this.closeInterface();
      inCity(() => openPanel(P.BUILD_UPLEVEL_DLG, { id: build, landID: land }));
    });
  }

  /** The shop's offer of a contract. */
  private offerOf(itemID: number) {
    const offers = TemplateReader.getShopByType(D.SHOP_TYPE_BUILD_AUTO_CREATE) ?? [];
    return offers.find((offer) => soldItem(offer) === itemID)!;
  }

  /** Shows a contract with the number that the player owns, or with its price if he owns none. */
  private drawContract(index: number, row: UiOf<'Common/Win_automatic_results.list_item_use_item'>): void {
    const itemID = this.contracts[index];
    const owned = BagData.inst.getItemNum(itemID);
    row.name = `item_${itemID}`;
    row.setPage('c_bg', index % 2);
    row.setPage('c_num', !owned);
    ComSlot.setComSlot(row.getChild('com_item'), `${ComSlot.ITEM}:${itemID}:${NO_COUNT}`);
    nameItem(row.getChild('n3'), itemRow(itemID)!);
    row.getChild('n4').text = TemplateReader.getLanguageById2(Text.IN_STOCK, owned);
    showPrice(row.getChild('com_cost'), this.offerOf(itemID).cost);
    row.offAll(this);
    row.onClick(this, this.onContract, [itemID]);
  }

  /** Uses a contract. If the player owns several, he first chooses how many. If he owns none, he buys and uses one. */
  private onContract(itemID: number): void {
    const owned = BagData.inst.getItemNum(itemID);
    const { id: shopID, cost } = this.offerOf(itemID);
    if (owned > 1) openPanel(P.BAG_USE_WND, { itemID });
    else if (owned) BuildData.onUseItemMB({ itemID, itemNum: 1 });
    else if (canAfford({ cost })) BuildData.onUseItemMB({ itemID, itemNum: 0, buyNum: 1, shopID });
  }
}

/** Reads the log of automatic building, "plot:building:obstacle:level before:level after,…". The newest entry is first. */
function readLog(): Result[] {
  return splitList(BuildData.m_strAutoCreateLog)
    .map((entry) => {
      const [land, build, result, levelBefore, levelAfter] = entry.split(':').map(Number);
      return { land, build, result, levelBefore, levelAfter };
    })
    .reverse();
}

function runningResult({ landID, id, level }: BuildCell): Result {
  return { land: landID, build: id, result: RUNNING, levelBefore: level, levelAfter: level + 1 };
}

/** Whether an entry of the log is about a running construction: the log has the entry as soon as construction starts. */
function isAboutRunning({ result, land, levelAfter }: Result, constructions: readonly BuildCell[]): boolean {
  const wasPrevented = result > Obstacle.NONE;
  return !wasPrevented && constructions.some(({ landID, level }) => landID === land && level < levelAfter);
}

function resultsPage(): State {
  if (BuildData.isAutoCreating) return State.RUNNING_RESULTS;
  return BuildData.m_strAutoCreateLog ? State.RESULTS : State.NO_RESULTS;
}

function resultPage(result: Result['result']): number {
  if (result === RUNNING) return ResultPage.RUNNING;
  return result === Obstacle.NONE ? ResultPage.BUILT : ResultPage.RUNNING + result;
}
