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
import { BuildData } from './BuildData';
import { inCity } from './inCity';
import { ManorLogic } from './ManorLogic';
import { canAfford } from './resourcePacks';

const HELP_TEXT = 9900240;
const RUNNING = -1;
enum State {
  RESULTS,
  RUNS,
  EMPTY,
  ITEMS,
}

interface Result {
  land: number;
  build: number;
  /**
   * 0: the level was built. Above 0: type of the condition that was not met. `RUNNING`: construction has not ended yet.
   */
  result: number;
  before: number;
  after: number;
}

/** Window with the results of automatic building, and with the items that prolong automatic building. */
export class BuildAuotCreateResult extends QF_Window<'Common/Win_automatic_results'> {
  private results: Result[] = [];
  private newest: Result | undefined;
  private readonly items = BagLogic.getBuildAutoCreateItems().map(Number);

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
    view.getChild('list_item_use').setRenderer(this, this.drawItem);
  }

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

  override onHide(): void {
    super.onHide();
    const now = Math.floor(CharData.time);
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_FIRST_VIEW_BUILD_AUTO_CREATE_RESULT, now);
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_POP_VIEW_BUILD_AUTO_CREATE_RESULT, '0');
  }

  private update(): void {
    const { view } = this;
    this.updateResults();
    if (view.getController('c_state').selectedIndex !== State.ITEMS)
      view.setPage(
        'c_state',
        BuildData.isAutoCreating ? State.RUNS : BuildData.m_strAutoCreateLog ? State.RESULTS : State.EMPTY,
      );
    view.getChild('list_item_use').numItems = this.items.length;
  }

  private updateResults(): void {
    const { time } = CharData;
    const works = BuildData.instance.getLandList().filter(({ upgradeEndTime }) => upgradeEndTime > 0);
    const log = splitList(BuildData.m_strAutoCreateLog)
      .map((entry): Result => {
        const [land, build, result, before, after] = entry.split(':').map(Number);
        return { land, build, result, before, after };
      })
      .reverse();
    this.newest = log[0];
    // The log has an entry as soon as construction starts: hide the entry until construction has ended.
    const isDone = ({ land, result, after }: Result) =>
      result > 0 || !works.some(({ landID, level }) => landID === land && level < after);
    this.results = [
      ...works.map(({ landID, id, level }) => ({
        land: landID,
        build: id,
        result: RUNNING,
        before: level,
        after: level + 1,
      })),
      ...log.filter(isDone),
    ];
    const text = this.view.getChild('text_time');
    const end = BuildData.getAutoCreateEndTime();
    text.text = TemplateReader.getLanguageById2(
      Text.AUTOMATIC_BUILDING,
      ComFunConfig.frameTime(Math.max(Math.ceil(end - time), 0)),
    );
    const firstEnd = works.length ? Math.min(...works.map(({ upgradeEndTime }) => upgradeEndTime)) : 0;
    text.color = end >= firstEnd ? D.RGB_C_ZiSeManZuLvColor : D.RGB_C_JINGSHIHONGColor;
    this.view.getChild('list_item').numItems = this.results.length;
  }

  private drawResult(index: number, row: UiOf<'Common/Win_automatic_results.list_item_item'>): void {
    const entry = this.results[index];
    const { land, build, result, before, after } = entry;
    row.setPage('c_result', result === RUNNING ? 1 : result && result + 1);
    row.getChild('text_item').text = buildingName(build);
    row.getChild('text_item_before').text = `LV.${before}`;
    row.getChild('text_item_now').text = `LV.${after}`;
    const info = row.getChild('btn_info');
    info.visible = entry === this.newest && result > 0 && ManorLogic.getBuildQueUseNum();
    info.offAll(this);
    info.onClick(this, () => {
      this.closeInterface();
      inCity(() => openPanel(P.BUILD_UPLEVEL_DLG, { id: build, landID: land }));
    });
  }

  private offerOf(itemID: number) {
    const goods = TemplateReader.getShopByType(D.SHOP_TYPE_BUILD_AUTO_CREATE) ?? [];
    return goods.find((one) => Number(one.item.split(':')[1]) === itemID)!;
  }

  private drawItem(index: number, row: UiOf<'Common/Win_automatic_results.list_item_use_item'>): void {
    const itemID = this.items[index];
    const owned = BagData.inst.getItemNum(itemID);
    row.name = `item_${itemID}`;
    row.setPage('c_bg', index % 2);
    row.setPage('c_num', owned ? 0 : 1);
    ComSlot.setComSlot(row.getChild('com_item'), `${ComSlot.ITEM}:${itemID}:-1`);
    nameItem(row.getChild('n3'), itemRow(itemID)!);
    row.getChild('n4').text = TemplateReader.getLanguageById2(Text.IN_STOCK, owned);
    showPrice(row.getChild('com_cost'), this.offerOf(itemID).cost);
    row.offAll(this);
    row.onClick(this, this.onItem, [itemID]);
  }

  private onItem(itemID: number): void {
    const owned = BagData.inst.getItemNum(itemID);
    const { id: shopID, cost } = this.offerOf(itemID);
    if (owned > 1) openPanel(P.BAG_USE_WND, { itemID });
    else if (owned) BuildData.onUseItemMB({ itemID, itemNum: 1 });
    else if (canAfford({ cost })) BuildData.onUseItemMB({ itemID, itemNum: 0, buyNum: 1, shopID });
  }
}
