import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { buildingName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { BuildData } from './BuildData';
import { inCity } from './city/inCity';
import { ManorLogic } from './ManorLogic';
import { type AutomaticResult, readLog, isStillBuilt, runningResult, hasFailed } from './automaticResults';
import { ContractList } from './ContractList';

const HELP_TEXT = 9900240;

/** Pages of the controller "c_state". `CONTRACTS` is opened by a button of the layout, the others by `update`. */
enum Page {
  RESULTS,
  /** Results, while automatic building continues. */
  RUNNING_RESULTS,
  NO_RESULTS,
  CONTRACTS,
}

/**
 * Window about automatic building, which upgrades buildings while the player does something else. The first page lists
 * what it has built, and is updated every second (`updateResults`). The second page, `ContractList`, offers the items
 * that prolong it.
 */
export class BuildAuotCreateResult extends QF_Window<'Common/Win_automatic_results'> {
  private results: AutomaticResult[] = [];
  /** The newest entry of the log. Only its obstacle can still hold up automatic building. */
  private newestInLog: AutomaticResult | undefined;
  private readonly contracts: ContractList;

  constructor() {
    super('Common/Win_automatic_results');
    const { view } = this;
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    view.getChild('btn_back').onClick(this, this.showResults);
    view.getChild('list_item').setRenderer(this, this.drawResult);
    this.contracts = new ContractList(view.getChild('list_item_use'));
  }

  /** Shows the results first, even if the list of contracts was open when the window was closed. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.showResults();
    for (const name of ['list_item', 'list_item_use'] as const) this.view.getChild(name).scrollToView(0);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateResults);
    for (const type of [E.BUILD_AUTO_CREATE_UPDATE, E.BUILD_UPDATE]) GameEventManager.on(type, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private showResults(): void {
    this.view.setPage('c_state', Page.RESULTS);
    this.update();
  }

  /**
   * Shows what automatic building has built. If the player is looking at the contracts for it, that page stays open.
   */
  private update(): void {
    const { view } = this;
    this.updateResults();
    const areContractsOpen = view.getController('c_state').selectedIndex === Page.CONTRACTS;
    if (!areContractsOpen) {
      const pageWhenEnded = BuildData.m_strAutoCreateLog ? Page.RESULTS : Page.NO_RESULTS;
      view.setPage('c_state', BuildData.isAutoCreating ? Page.RUNNING_RESULTS : pageWhenEnded);
    }
    this.contracts.update();
  }

  /** Lists the running constructions, followed by the log of automatic building, the newest entry first. */
  private updateResults(): void {
    const constructions = BuildData.instance.getLandList().filter(({ upgradeEndTime }) => upgradeEndTime > 0);
    const log = readLog();
    this.newestInLog = log[0];
    const endedEntries = log.filter((entry) => !isStillBuilt(entry, constructions));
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
    const result = this.results[index];
    const { land, build, levelBefore, levelAfter, outcome } = result;
    row.setPage('c_result', outcome);
    row.getChild('text_item').text = buildingName(build);
    row.getChild('text_item_before').text = `LV.${levelBefore}`;
    row.getChild('text_item_now').text = `LV.${levelAfter}`;

    // Leads to the building that holds up automatic building while a building queue is idle.
    const goButton = row.getChild('btn_info');
    const hasIdleQueue = ManorLogic.getBuildQueUseNum();
    goButton.visible = result === this.newestInLog && hasFailed(result) && hasIdleQueue;
    goButton.offAll(this);
    goButton.onClick(this, () => {
      this.closeInterface();
      inCity(() => openPanel(P.BUILD_UPLEVEL_DLG, { id: build, landID: land }));
    });
  }

  /** Remembers that the player has seen the results, so that they do not open by themselves. */
  override onHide(): void {
    super.onHide();
    const now = Math.floor(CharData.time);
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_FIRST_VIEW_BUILD_AUTO_CREATE_RESULT, now);
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_POP_VIEW_BUILD_AUTO_CREATE_RESULT, '0');
  }
}
