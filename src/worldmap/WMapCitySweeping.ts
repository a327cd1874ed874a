import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { costCount } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiText } from '../engine/ui/UiText';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { Training } from '../ui/widgets/ObtainItemSwapData1';
import { NextStep } from '../ui/widgets/sweepNextStep';
import type { WMapCitySweepingData } from './WMapCitySweepingData';
import { WorldMapLogic } from './WorldMapLogic';

const { API } = Proto;
const OWNED_TEXT = 501079;
const NEEDED_TEXT = 501080;
const HELP_TEXT = 9900032;
const SWEEPS_AT_ONCE = 10;

/** Why a series of sweeps has ended. */
enum End {
  ENOUGH_ITEMS = 1,
  STOPPED_EARLY,
  AS_PLANNED,
}

/** Id of the item in "type:item:count". */
const itemOf = (reward: string) => Number(reward.split(':')[1]);

/**
 * Window that sweeps a hero stage (repeats it without a battle). The first button does this once, the second one several
 * times or, if the player collects an item, until he has enough of it.
 *
 * The results open in another window, which also offers to continue the sweep. For this, it opens this window, hides it
 * (`visible`), and calls `CitySweeping` as if the player had tapped the second button. This window closes when the sweep
 * succeeds. If no sweep is possible or it fails, the window becomes visible again.
 */
export class WMapCitySweeping extends QF_Window<'WolrdMap/WMapCitySweeping'> {
  /** Id of the stage. */
  private stage = 0;
  private foodPerSweep = 0;
  /** What a sweep can bring, without the item that the player is collecting. */
  private rewards: string[] = [];
  /** Item that the player is collecting in this stage; 0 for none. */
  private wantedItem = 0;
  /** Number of these items that he needs. */
  private wantedCount = 0;
  /** Number of wanted items that one sweep (repetition without a battle) brings. */
  private itemsPerSweep = 1;
  /** Training of a hero for which the player collects the item. The window with the results offers it. */
  private training: Training | null = null;

  constructor() {
    super('WolrdMap/WMapCitySweeping');
    const { view } = this;
    for (const name of ['lod_swCost1', 'lod_swCost2', 'lod_swCost3'] as const)
      view.getChild(name).url = ComFunConfig.getIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
    view.getChild('butn_Sweeping1').onClick(this, this.CitySweeping, [1]);
    view.getChild('butn_Sweeping10').onClick(this, this.CitySweeping, [SWEEPS_AT_ONCE]);
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
    view
      .getChild('lst_item')
      .setRenderer(this, (index: number, slot: UiComponent) => ComSlot.setComSlot(slot, this.rewards[index]));
  }

  /**
   * Shows what a sweep of the stage (its repetition without a battle) brings and costs. The window closes when the server
   * has confirmed a sweep.
   */
  override onDisplay(record: WMapCitySweepingData): boolean {
    const stage = TemplateReader.getTemplateById(TemplateReader.FBCITYHERO, record.fbid);
    if (!stage) return false;
    super.onDisplay(record);
    // After a continued sweep, the window has closed while it was hidden.
    this.visible = true;
    this.stage = record.fbid;
    this.foodPerSweep = Math.max(1, stage.battleFood);
    this.training = record.training;
    this.rewards = splitList(stage.rewards_show1);
    // The item that the player is collecting is not in the list of rewards: it has a place of its own.
    const { neddItemID, neddItemNum } = record;
    const place = neddItemNum ? this.rewards.findIndex((reward) => itemOf(reward) === neddItemID) : -1;
    this.wantedItem = this.wantedCount = 0;
    if (place >= 0) {
      this.wantedItem = neddItemID;
      this.wantedCount = neddItemNum;
      this.itemsPerSweep = costCount(this.rewards[place]);
      this.rewards.splice(place, 1);
    }

    this.redraw();
    GameEventManager.onMsg(API.ProtoInstance_InstanceMopupInstReq, this, this.closeInterface);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.showAfterFailure);
    return true;
  }

  private showAfterFailure(failedRequest: number): void {
    if (failedRequest === API.ProtoInstance_InstanceMopupInstReq) this.visible = true;
  }

  protected override belongingsChanged(): void {
    this.redraw();
  }

  private get missingItems(): number {
    return this.wantedItem ? Math.max(0, this.wantedCount - ComFunConfig.getOwned(this.wantedItem)) : 0;
  }

  /** Number of sweeps (repetitions without a battle) that the second button does; limited by the army food. */
  private get sweepCount(): number {
    const sweepsToDo = this.missingItems ? Math.ceil(this.missingItems / this.itemsPerSweep) : SWEEPS_AT_ONCE;
    const affordableSweeps = Math.floor(CharData.armyFood / this.foodPerSweep);
    return Math.min(sweepsToDo, affordableSweeps) || 1;
  }

  /** Shows what the player can sweep for, and what it costs. */
  private redraw(): void {
    const { view } = this;
    const timesText = (count: number) => TemplateReader.getLanguageById(Text.SWEEPS, [count]);
    const isCollecting = !!this.wantedItem;
    view.setPage('c_Show', !isCollecting);
    view.getChild('butn_Sweeping1').title = timesText(1);
    view.getChild('butn_Sweeping10').title = this.missingItems
      ? TemplateReader.getLanguageById(Text.UNTIL_ENOUGH)
      : timesText(this.sweepCount);
    view.getChild('lst_item').numItems = this.rewards.length;

    if (isCollecting) {
      const { wantedItem, wantedCount, missingItems } = this;
      const itemColor = missingItems ? GameDataConfig.RGB_C_RED2 : GameDataConfig.RGB_C_GREEN2;
      const owned = ComFunConfig.frameColor(ComFunConfig.getOwned(wantedItem), itemColor);
      ComSlot.setComSlot(view.getChild('icon'), `${GameDataConfig.COST_TYPE_ITEM}:${wantedItem}:1`);
      view.getChild('text_now').text = TemplateReader.getLanguageById(OWNED_TEXT, [owned]);
      view.getChild('text_need').text = TemplateReader.getLanguageById(NEEDED_TEXT, [wantedCount]);
      view.getChild('text_tips').visible = !missingItems;
    }

    // The army food that the player has, and the cost of both buttons; in red if he cannot afford a sweep.
    const ownedFood = CharData.armyFood;
    const foodColor =
      ownedFood < this.foodPerSweep ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
    const showFood = (text: UiText, food: number) => {
      text.text = ComFunConfig.frameValue(food);
      text.color = foodColor;
    };
    showFood(view.getChild('ltx1'), ownedFood);
    showFood(view.getChild('text_swCost1'), this.foodPerSweep);
    // Only one of the two is visible. The other belongs to the layout with a wanted item.
    for (const name of ['text_swCost2', 'text_swCost3'] as const)
      showFood(view.getChild(name), this.sweepCount * this.foodPerSweep);
  }

  /**
   * Called by both buttons: sweeps the stage `count` times. The second button sweeps until the player has enough of the
   * item that he is collecting, if he still needs some. Without army food, a window shows where to get it.
   */
  CitySweeping(count: number): void {
    const canSweep = CharData.armyFood >= this.foodPerSweep;
    if (!canSweep) {
      // This window may be hidden, to continue a sweep.
      this.visible = true;
      const demandNum = this.foodPerSweep * count;
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_FOOD, demandNum });
      return;
    }

    const isSecondButton = count === SWEEPS_AT_ONCE;
    const collectsItems = isSecondButton && this.missingItems > 0;
    if (collectsItems) {
      this.sweepUntilEnough();
      return;
    }
    const { resultData } = this;
    // Called after the sweeps. The server stops early when the army food is used up.
    const resultOf = (sweeps: number) => ({
      ...resultData,
      type: sweeps === count ? End.AS_PLANNED : End.STOPPED_EARLY,
    });
    WorldMapLogic.sendMopupInst(this.stage, count, '', resultOf);
  }

  /** Sweeps until the player has enough of the item that he is collecting, or until his army food is used up. */
  private sweepUntilEnough(): void {
    const { resultData, wantedItem, wantedCount } = this;
    const affordableSweeps = Math.floor(CharData.armyFood / this.foodPerSweep);
    const itemToCollect = `${wantedItem}:${this.missingItems}`;
    // Called after the sweeps, when the player has received the items.
    const resultOf = () => {
      const hasEnough = ComFunConfig.getOwned(wantedItem) >= wantedCount;
      return hasEnough
        ? { ...resultData, type: End.ENOUGH_ITEMS, type2: NextStep.TRAIN_HERO }
        : { ...resultData, type: End.STOPPED_EARLY, type2: NextStep.CONTINUE_SWEEP };
    };
    WorldMapLogic.sendMopupInst(this.stage, affordableSweeps, itemToCollect, resultOf);
  }

  /** Data with which the window with the results can train the hero or continue the sweep. */
  private get resultData() {
    return { fbid: this.stage, neddItemID: this.wantedItem, neddItemNum: this.wantedCount, ...this.training };
  }

  override onHide(): void {
    super.onHide();
    this.wantedItem = this.wantedCount = 0;
    this.view.getChild('lst_item').numItems = 0;
  }
}
