import type { ComPublicData } from '../../core/ComPublicData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Requests } from '../../core/Requests';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showRewards } from '../../ui/widgets/showRewards';
import { BagData, ownedCount } from '../BagData';
import type { BagItem } from '../BagItem';
import { EquipData } from '../EquipData';
import { drawGem } from '../gemCell';
import { gemKinds, gemRow } from '../gems';
import { itemRow } from '../itemRow';
import { nameItem } from '../names';
import { SmithyLogic } from '../SmithyLogic';
import { lockWindow } from './lockWindow';
import { MessageBoxKind } from '../../core/MessageBoxKind';

type ItemRow = RowOf<typeof TemplateReader.ITEM>;

const COMBINE = Proto.API.ProtoSmithy_SmithyStoneCombineReq;
const ASKS_FROM_LEVEL = 100170;
const QUESTION_TEXT = 4001069;
const HIGHEST_LEVEL_TEXT = 106039;
const USED = [1, 2, 3, 4] as const;
enum Page {
  next,
  highest,
  none,
}

interface Combination {
  next: number;
  /** Price for one gem, and the id of its currency. */
  price: number;
  currency: number;
  /** Number of gems that make one gem of the next level. */
  used: number;
}

/** How to combine a gem into the next level; null if that is not possible. */
function combinationOf(gem: number): Combination | null {
  const next = Number(gemRow(gem)?.nxtId);
  const [silver, gems] = BagData.ItemTemplateDataToArray(next > 0 ? gemRow(next)?.cost : '');
  return silver && gems ? { next, price: silver.itemNum, currency: Number(silver.itemID), used: gems.itemNum } : null;
}

/** Number of gems that can be made at once, at least 1. */
function mostCombinations(gems: number, money: number, { used, price }: Pick<Combination, 'used' | 'price'>): number {
  return Math.max(1, Math.min(Math.floor(gems / used), Math.floor(money / price)));
}

/** Window to combine four gems of a level into one of the next level. */
export class SmithyGem extends QF_Window<'Smithy/GemstoneConbine'> {
  private readonly kinds = gemKinds();
  private gems: BagItem[] = [];
  private selected: ItemRow | undefined;
  private combining = false;
  /** Reward text that is shown when the animation has ended. */
  private reward = '';

  constructor() {
    super('Smithy/GemstoneConbine');
    const { view } = this;
    const list = view.getChild('lst_bagStone');
    list.setVirtual();
    list.setRenderer(this, (index: number, cell: UiOf<'Smithy/GemstoneConbine.lst_bagStone_item'>) =>
      drawGem(cell, this.gems[index]),
    );
    list.on('clickitem', this, () => this.select(this.gems[list.selectedIndex]?.temItem));
    const kinds = view.getChild('com_lst');
    kinds.items = [
      TemplateReader.getLanguageById(Text.ALL_KINDS),
      ...this.kinds.map((kind) => ComFunConfig.getStoneName(kind)),
    ];
    kinds.visibleItemCount = kinds.items.length;
    kinds.on('change', this, () => {
      this.drawGems();
      list.scrollPane?.scrollTop();
    });
    view.getChild('text_max').text = TemplateReader.getLanguageById(HIGHEST_LEVEL_TEXT);
    view.getChild('btn_merge').onClick(this, this.onClickCombine, [false]);
    view.getChild('btn_autoMerge').onClick(this, this.onClickCombine, [true]);
    view.getChild('btn_goSet').onClick(this, this.goSet);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.unlock();
    this.view.getChild('com_lst').selectedIndex = 0;
    this.selected = undefined;
    this.drawGems();
    this.drawSelected();
    GameEventManager.on(GameEventType.SMITHY_STONECOMBINE_SUCCESS, this, this.combined);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => {
      if (code === COMBINE) this.unlock();
    });
    return true;
  }

  protected override belongingsChanged(): void {
    this.refresh();
  }

  override onHide(): void {
    super.onHide();
    this.unlock();
  }

  // List of gems

  private drawGems(): void {
    const { view, kinds } = this;
    const chosen = view.getChild('com_lst').selectedIndex;
    this.gems = BagData.inst.getDiamondsAryByFunid(chosen > 0 ? kinds[chosen - 1] : GameDataConfig.STONE_TYPE_ALL);
    view.setPage('c_lack', this.gems.length ? 0 : 1);
    const list = view.getChild('lst_bagStone');
    list.numItems = this.gems.length;
    const index = this.gems.findIndex(({ itemID }) => itemID === Number(this.selected?.id));
    if (index < 0) list.clearSelection();
    else list.selectedIndex = index;
  }

  private refresh(): void {
    this.drawGems();
    this.drawSelected();
  }

  // The selected gem

  private select(row: ItemRow | undefined): void {
    this.selected = row;
    this.drawSelected();
  }

  private drawSelected(): void {
    const { view, selected } = this;
    const gem = selected?.id ?? 0;
    const combination = selected ? combinationOf(gem) : null;
    view.setPage('c_gemMax', !selected ? Page.none : combination ? Page.next : Page.highest);
    for (const place of USED) this.fillPlace(place, ownedCount(gem) >= place ? gem : 0);
    this.fillPlace(5, combination?.next ?? 0);
    const texts = view.getChild('com_stoneProp');
    texts.getChild('text_propL').text = combination ? attributeOf(gem, true) : '';
    texts.getChild('text_propR').text = combination ? attributeOf(combination.next, false) : '';
    const only = view.getChild('text_propM');
    only.text = selected && !combination ? attributeOf(gem, true) : '';
    const line = view.getChild('img_costL');
    only.x = line.x + line.width / 2 - only.width / 2;
    this.drawPrices(gem, combination);
  }

  private drawPrices(gem: number, combination: Combination | null): void {
    const { view } = this;
    const money = combination ? CharData.getResValue(combination.currency) : 0;
    const mostAtOnce = combination ? mostCombinations(ownedCount(gem), money, combination) : 0;
    for (const [name, count] of [
      ['com_costSingle', 1],
      ['com_costMany', mostAtOnce],
    ] as const) {
      const label = view.getChild(name);
      label.visible = !!combination;
      if (!combination) continue;
      label.icon = ResConfig.getUItemIconUrl(combination.currency);
      label.title = ComFunConfig.frameAbridgeColorCurrAndNeed(money, count * combination.price);
    }
    const possible = !!combination && ownedCount(gem) >= combination.used && money > combination.price;
    for (const name of ['btn_merge', 'btn_autoMerge'] as const) view.getChild(name).enabled = possible;
  }

  private fillPlace(place: 1 | 2 | 3 | 4 | 5, gem: number): void {
    const cell = this.view.getChild(`com_stone${place}`);
    const row = gem ? itemRow(gem) : undefined;
    cell.setPage('c_goSet', row ? 0 : 1);
    nameItem(cell.getChild('text_name'), row);
    if (row) ComSlot.setComSlot(cell.getChild('com_icon'), `${ComSlot.ITEM}:${gem}:0`);
    else ComSlot.clear(cell.getChild('com_icon'));
  }

  // Combining gems

  private onClickCombine(all: boolean): void {
    const { selected } = this;
    const combination = selected && combinationOf(selected.id);
    if (!combination) return;
    const { price, currency, next, used } = combination;
    const money = CharData.getResValue(currency);
    if (money < price) {
      prompt(Text.NOT_ENOUGH_OF, itemRow(currency)?.name);
      return;
    }
    const send = () => this.combine(all, next, selected.id);
    if (selected.level < numberSetting(ASKS_FROM_LEVEL)) {
      send();
      return;
    }
    const count = all ? mostCombinations(ownedCount(selected.id), money, combination) : 1;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.SMITHY_MERGESTONE,
      price: count * price,
      okHandler: Callback.of(null, send),
      content: TemplateReader.getLanguageById(QUESTION_TEXT, [
        ComFunConfig.frameValue(count * price),
        used * count,
        selected.name,
        count,
        itemRow(next)?.name,
      ]),
    });
  }

  private combine(all: boolean, superiorId: number, lowerId: number): void {
    this.combining = true;
    lockWindow(this, true);
    const flash = this.view.getChild('ani_conbine');
    flash.visible = true;
    flash.setPlaySettings(0, -1, 1, -1, Callback.of(this, this.animated));
    flash.playing = true;
    SmithyLogic.sendSmithyStoneCombineReq({ bool: String(all), superiorId, lowerId });
  }

  private animated(): void {
    this.combining = false;
    this.view.getChild('ani_conbine').visible = false;
    if (this.reward) this.showReward();
    // No request is pending, because there was no connection. Unlock the window, since no reply will arrive.
    else if (!Requests.isOpen(COMBINE)) this.unlock();
  }

  /** `reward` is missing if a gem was upgraded in its socket. */
  private combined(reward?: string): void {
    if (reward) {
      this.reward = reward;
      if (!this.combining) this.showReward();
    }
    const { selected } = this;
    if (selected && !ownedCount(selected.id)) this.selected = itemRow(Number(gemRow(selected.id)?.nxtId)) ?? selected;
    this.refresh();
  }

  private showReward(): void {
    const { reward } = this;
    this.unlock();
    showRewards([reward]);
  }

  private unlock(): void {
    this.combining = false;
    this.reward = '';
    const flash = this.view.getChild('ani_conbine');
    flash.playing = false;
    flash.visible = false;
    lockWindow(this, false);
  }

  private goSet(): void {
    this.closeInterface();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.SMITHY_DLG);
    openPanel(PanelManageIdx.BAG_DLG, { jumpStr: 'jumpSetStone', idx: 0 });
  }
}

/** The first attribute of a gem. */
function attributeOf(gem: number, named: boolean): string {
  const [text] = EquipData.parseProp(itemRow(gem)?.data ?? '');
  if (!text) return '';
  const { name, Per, base } = EquipData.StringToAttributes(text);
  return (named ? `${name}  ` : '') + Per + base;
}
