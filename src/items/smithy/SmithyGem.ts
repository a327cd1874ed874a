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
/** Setting: level from which the player is asked before gems are combined. */
const ASKS_FROM_LEVEL = 100170;
const QUESTION_TEXT = 4001069;
const HIGHEST_LEVEL_TEXT = 106039;
/** Places of the gems that are combined. The new gem appears in place 5. */
const USED_GEMS = [1, 2, 3, 4] as const;
const NEW_GEM = 5;
/** Pages of the controller `c_gemMax`. */
enum Selection {
  CAN_BE_COMBINED,
  HIGHEST_LEVEL,
  NONE,
}

interface Combination {
  next: number;
  /** Price for one gem, and the id of its currency. */
  price: number;
  currency: number;
  /** Number of gems that make one gem of the next level. */
  used: number;
}

/**
 * Window to combine four gems of a level into one of the next level, which costs silver. The player selects a gem in
 * the list of those that he owns (`drawGems`), and `drawSelected` shows how it is combined.
 *
 * `combine` locks the window, sends the request and plays an animation. The later one of `animated` (the end of the
 * animation) and `combined` (the reply) shows the new gems and unlocks the window.
 */
export class SmithyGem extends QF_Window<'Smithy/GemstoneConbine'> {
  private readonly kinds = gemKinds();
  private gems: BagItem[] = [];
  private selected: ItemRow | undefined;
  /** Whether the animation of the combination is running. */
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

  /** Shows the player's gems of all kinds. None is selected yet. */
  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.unlock();
    this.view.getChild('com_lst').selectedIndex = 0;
    this.selected = undefined;
    this.refresh();
    GameEventManager.on(GameEventType.SMITHY_STONECOMBINE_SUCCESS, this, this.combined);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => {
      if (code === COMBINE) this.unlock();
    });
    return true;
  }

  protected override belongingsChanged(): void {
    this.refresh();
  }

  private refresh(): void {
    this.drawGems();
    this.drawSelected();
  }

  // List of gems

  /** Lists the gems of the kind that is chosen in the selection field, where "all kinds" comes first. */
  private drawGems(): void {
    const { view, kinds } = this;
    const chosen = view.getChild('com_lst').selectedIndex;
    this.gems = BagData.inst.getDiamondsAryByFunid(chosen > 0 ? kinds[chosen - 1] : GameDataConfig.STONE_TYPE_ALL);
    view.setPage('c_lack', !this.gems.length);
    const list = view.getChild('lst_bagStone');
    list.numItems = this.gems.length;
    const index = this.gems.findIndex(({ itemID }) => itemID === Number(this.selected?.id));
    if (index < 0) list.clearSelection();
    else list.selectedIndex = index;
  }

  // The selected gem

  private select(row: ItemRow | undefined): void {
    this.selected = row;
    this.drawSelected();
  }

  /** Shows how the selected gem is combined: the four gems, the new one, their attributes and the price. */
  private drawSelected(): void {
    const { view, selected } = this;
    const gem = selected?.id ?? 0;
    const combination = selected ? combinationOf(gem) : null;
    view.setPage('c_gemMax', this.selectionPage(combination));
    // The gem appears as often as the player has it, at most four times.
    for (const place of USED_GEMS) this.fillPlace(place, ownedCount(gem) >= place ? gem : 0);
    this.fillPlace(NEW_GEM, combination?.next ?? 0);
    this.drawAttributes(gem, combination);
    this.drawPrices(gem, combination);
  }

  private selectionPage(combination: Combination | null): Selection {
    if (!this.selected) return Selection.NONE;
    return combination ? Selection.CAN_BE_COMBINED : Selection.HIGHEST_LEVEL;
  }

  /** Shows the attribute of the gem beside that of the next level. A gem of the highest level has only its own, centred. */
  private drawAttributes(gem: number, combination: Combination | null): void {
    const { view } = this;
    const texts = view.getChild('com_stoneProp');
    texts.getChild('text_propL').text = combination ? attributeOf(gem, { withName: true }) : '';
    texts.getChild('text_propR').text = combination ? attributeOf(combination.next) : '';
    const centredText = view.getChild('text_propM');
    const isHighestLevel = this.selectionPage(combination) === Selection.HIGHEST_LEVEL;
    centredText.text = isHighestLevel ? attributeOf(gem, { withName: true }) : '';
    const background = view.getChild('img_costL');
    centredText.x = background.x + background.width / 2 - centredText.width / 2;
  }

  /**
   * Shows the price for one new gem, and for as many as the player can make at once. Without a selected gem and for
   * gems of the highest level, `combination` is null.
   */
  private drawPrices(gem: number, combination: Combination | null): void {
    const { view } = this;
    const priceForOne = view.getChild('com_costSingle');
    const priceForMany = view.getChild('com_costMany');
    priceForOne.visible = priceForMany.visible = !!combination;
    const buttons = [view.getChild('btn_merge'), view.getChild('btn_autoMerge')];
    if (!combination) {
      for (const button of buttons) button.enabled = false;
      return;
    }
    const { currency, price, used } = combination;
    const money = CharData.getResValue(currency);
    // With exactly the price, the player cannot combine the gems.
    const canPay = ownedCount(gem) >= used && money > price;
    for (const button of buttons) button.enabled = canPay;
    priceForOne.icon = priceForMany.icon = ResConfig.getUItemIconUrl(currency);
    priceForOne.title = ComFunConfig.frameAbridgeColorCurrAndNeed(money, price);
    const mostAtOnce = mostCombinations(ownedCount(gem), money, combination);
    priceForMany.title = ComFunConfig.frameAbridgeColorCurrAndNeed(money, mostAtOnce * price);
  }

  /** Shows a gem in one of the five places; 0 shows an empty place. */
  private fillPlace(place: 1 | 2 | 3 | 4 | 5, gem: number): void {
    const cell = this.view.getChild(`com_stone${place}`);
    const row = gem ? itemRow(gem) : undefined;
    cell.setPage('c_goSet', !row);
    nameItem(cell.getChild('text_name'), row);
    if (row) ComSlot.setComSlot(cell.getChild('com_icon'), `${ComSlot.ITEM}:${gem}:0`);
    else ComSlot.clear(cell.getChild('com_icon'));
  }

  // Combining gems

  /** Combines the selected gem once, or as often as possible. For valuable gems the player is asked before. */
  private onClickCombine(all: boolean): void {
    const { selected } = this;
    const combination = selected && combinationOf(selected.id);
    if (!combination) return;
    const { price, currency, next } = combination;
    const money = CharData.getResValue(currency);
    if (money < price) {
      prompt(Text.NOT_ENOUGH_OF, itemRow(currency)?.name);
      return;
    }
    const combine = () => this.combine(all, next, selected.id);
    const count = all ? mostCombinations(ownedCount(selected.id), money, combination) : 1;
    const isValuable = selected.level >= numberSetting(ASKS_FROM_LEVEL);
    if (isValuable) askToCombine(selected, combination, count, combine);
    else combine();
  }

  /** Sends the request and plays the animation at the same time. The new gems are shown when both are done. */
  private combine(all: boolean, superiorId: number, lowerId: number): void {
    this.combining = true;
    lockWindow(this, true);
    this.view.getChild('ani_conbine').playOnce(Callback.of(this, this.animated));
    SmithyLogic.sendSmithyStoneCombineReq({ bool: String(all), superiorId, lowerId });
  }

  /** The animation has ended. */
  private animated(): void {
    this.combining = false;
    if (this.reward) this.showReward();
    // No request is pending, because there was no connection. Unlock the window, since no reply will arrive.
    else if (!Requests.isOpen(COMBINE)) this.unlock();
  }

  /**
   * The server has combined the gems. If the last ones of the selected kind were used, selects the next level. `reward`
   * is missing if a gem was upgraded in its socket.
   */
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

  /** Ends the combination: stops its animation and forgets its reward. */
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

  override onHide(): void {
    super.onHide();
    this.unlock();
  }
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

/** The first attribute of a gem, such as "Attack  +40", or without its name "+40". */
function attributeOf(gem: number, { withName = false } = {}): string {
  const [text] = EquipData.parseProp(itemRow(gem)?.data ?? '');
  if (!text) return '';
  const { name, Per, base } = EquipData.StringToAttributes(text);
  return (withName ? `${name}  ` : '') + Per + base;
}

/** Asks the player whether he wants to spend `count` times the price of a combination. */
function askToCombine(gem: ItemRow, { price, next, used }: Combination, count: number, combine: () => void): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: MessageBoxID.SMITHY_MERGESTONE,
    price: count * price,
    okHandler: Callback.of(null, combine),
    content: TemplateReader.getLanguageById(QUESTION_TEXT, [
      ComFunConfig.frameValue(count * price),
      used * count,
      gem.name,
      count,
      itemRow(next)?.name,
    ]),
  });
}
