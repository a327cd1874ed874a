import type { ComPublicData } from '../../core/ComPublicData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { showRewards } from '../../ui/widgets/showRewards';
import { BagData, ownedCount } from '../BagData';
import type { BagItem } from '../BagItem';
import { drawGem } from '../gemCell';
import { gemKinds, gemRow } from '../gems';
import { itemRow } from '../itemRow';
import { SmithyLogic } from '../SmithyLogic';
import { lockWindow } from './lockWindow';
import { type ItemRow, askToCombine, combinationOf, mostCombinations } from './gemCombination';
import { drawSelected } from './selectedGem';

const COMBINE = Proto.API.ProtoSmithy_SmithyStoneCombineReq;
/** Setting: level from which the player is asked before gems are combined. */
const ASKS_FROM_LEVEL = 100170;
const HIGHEST_LEVEL_TEXT = 106039;

/**
 * Window to combine four gems of a level into one of the next level, which costs silver. The player selects a gem in
 * the list of those that he owns (`drawGems`), and `drawSelected` shows how it is combined.
 *
 * `combine` locks the window, sends the request and plays an animation. The later one of `animated` (the end of the
 * animation) and `combined` (the reply) shows the new gems and unlocks the window.
 */
export class SmithyGem extends QF_Window<'Smithy/GemstoneConbine'> {
  private readonly kinds = gemKinds();
  /** The gems in the list. */
  private gems: BagItem[] = [];
  /** The gem that the player has selected. He may no longer own it after a combination. */
  private selected: ItemRow | undefined;
  /** Whether the animation of the combination is running. */
  private combining = false;
  /** The new gems, as a reward text. Set by the reply, and shown when the animation has ended. */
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
    // The window may have closed during a combination.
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
    drawSelected(this.view, this.selected);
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

  private select(row: ItemRow | undefined): void {
    this.selected = row;
    drawSelected(this.view, this.selected);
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
   * is missing if a gem was upgraded in its socket. That does not start in this window, so nothing is to be unlocked.
   */
  private combined(reward?: string): void {
    if (reward) {
      this.reward = reward;
      // During the animation of a combination, the reward waits for its end.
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
