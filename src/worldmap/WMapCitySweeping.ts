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

/** Why the sweeps have ended: `type` of their results. */
enum End {
  ENOUGH_ITEMS = 1,
  STOPPED_EARLY,
  AS_PLANNED,
}

/** Id of the item in "type:item:count". */
const itemOf = (reward: string) => Number(reward.split(':')[1]);

/**
 * Window that sweeps a hero stage (repeats it without a battle). The first button does this once. The second one does it
 * several times or, if the player collects an item, until he has enough of it. Both call `CitySweeping`. The window closes
 * when the server has confirmed the sweeps, and another window shows their results.
 *
 * That window also offers to continue. For this, it opens this window again, makes it invisible, and calls `CitySweeping` as
 * if the player had tapped the second button. If nothing can be swept, this window becomes `visible` again.
 */
export class WMapCitySweeping extends QF_Window<'WolrdMap/WMapCitySweeping'> {
  private stageId = 0;
  private foodPerSweep = 0;
  /** What a sweep can bring, without the item that the player is collecting. */
  private rewards: string[] = [];
  /** Item that the player is collecting in this stage; 0 for none. */
  private wantedItem = 0;
  /** Number of these items that he needs. */
  private wantedCount = 0;
  /** Number of these items that one sweep brings. */
  private itemsPerSweep = 1;
  /** Training of a hero for which he needs them. The window with the results offers it when he has enough. */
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

  /** Shows what a sweep of the stage brings and costs. */
  override onDisplay(record: WMapCitySweepingData): boolean {
    const stage = TemplateReader.getTemplateById(TemplateReader.FBCITYHERO, record.fbid);
    if (!stage) return false;
    super.onDisplay(record);
    // The window was invisible when it closed after a continued sweep.
    this.visible = true;
    this.stageId = record.fbid;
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

  private get affordableSweeps(): number {
    return Math.floor(CharData.armyFood / this.foodPerSweep);
  }

  /** Shows what the player can sweep for, and what it costs. */
  private redraw(): void {
    const { view } = this;
    const timesText = (count: number) => TemplateReader.getLanguageById(Text.SWEEPS, [count]);
    const isCollecting = !!this.wantedItem;
    // How often the second button sweeps, for its title and its price. The items may be found earlier.
    const sweepsToDo = this.missingItems ? Math.ceil(this.missingItems / this.itemsPerSweep) : SWEEPS_AT_ONCE;
    const sweeps = Math.min(sweepsToDo, this.affordableSweeps) || 1;
    view.setPage('c_Show', !isCollecting);
    view.getChild('butn_Sweeping1').title = timesText(1);
    view.getChild('butn_Sweeping10').title = this.missingItems
      ? TemplateReader.getLanguageById(Text.UNTIL_ENOUGH)
      : timesText(sweeps);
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
    // The price of the second button has two texts: one for the layout with a wanted item, one for that without.
    for (const name of ['text_swCost2', 'text_swCost3'] as const)
      showFood(view.getChild(name), sweeps * this.foodPerSweep);
  }

  /**
   * Sweeps the stage `count` times. If that is more than once, and the player still needs some of the wanted item, it is
   * swept until he has enough instead.
   */
  CitySweeping(count: number): void {
    const canSweep = CharData.armyFood >= this.foodPerSweep;
    if (!canSweep) {
      // The window is invisible if the player wanted to continue.
      this.visible = true;
      const demandNum = this.foodPerSweep * count;
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_FOOD, demandNum });
      return;
    }

    // The window with the results needs this to train the hero, or to continue the sweep.
    const { stageId, wantedItem, wantedCount, missingItems } = this;
    const resultData = { fbid: stageId, neddItemID: wantedItem, neddItemNum: wantedCount, ...this.training };
    const sweepsUntilEnough = count > 1 && missingItems > 0;
    if (sweepsUntilEnough) {
      // Called after the sweeps, when the player has received the items.
      const resultOf = () => {
        const hasEnough = ComFunConfig.getOwned(wantedItem) >= wantedCount;
        return hasEnough
          ? { ...resultData, type: End.ENOUGH_ITEMS, type2: NextStep.TRAIN_HERO }
          : { ...resultData, type: End.STOPPED_EARLY, type2: NextStep.CONTINUE_SWEEP };
      };
      WorldMapLogic.sendMopupInst(stageId, this.affordableSweeps, `${wantedItem}:${missingItems}`, resultOf);
    } else {
      // Called after the sweeps. The server stops early when the army food is used up.
      const resultOf = (sweeps: number) => ({
        ...resultData,
        type: sweeps === count ? End.AS_PLANNED : End.STOPPED_EARLY,
      });
      WorldMapLogic.sendMopupInst(stageId, count, '', resultOf);
    }
  }

  override onHide(): void {
    super.onHide();
    this.wantedItem = this.wantedCount = 0;
    this.view.getChild('lst_item').numItems = 0;
  }
}
