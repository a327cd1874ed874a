import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type FBInteriorCardSetParam, SAVE_ONLY_TAB } from './FBInteriorCardSetParam';
import { lastCardChoice, saveCardChoice } from './interiorSweeps';
import { FBInteriorLogic } from './FBInteriorLogic';
import { sweepCost } from './councilOrders';
import { MODE_CHANGES } from './interiorModes';
import { FBInteriorID } from './interiorRules';
import { TurnOverData } from '../turnOver/TurnOverData';

const { SCDB: HERO_TRIALS } = FBInteriorID;
const ALL_FOR_TEXT = 1128033;

/**
 * Window that asks whether all reward cards are turned over after a sweep (rewards without a battle) of the hero
 * trials.
 */
export class FBInteriorCardSet extends QF_Window<'ImperialHouse/win_set'> {
  private record!: FBInteriorCardSetParam;

  constructor() {
    super('ImperialHouse/win_set');
    const { view } = this;
    view.getChild('lod_gold').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    view.getController('c_choose').on('change', this, this.showCost);
    view.getChild('btn_hold').onClick(this, () => this.saveChoice(true));
    view.getChild('btn_yes').onClick(this, this.confirm);
  }

  /**
   * Shows the player's last choice: which cards are turned over, and whether he is asked again. Without a sweep to
   * start, the choice can only be saved.
   */
  override onDisplay(record: FBInteriorCardSetParam): boolean {
    super.onDisplay(record);
    this.record = record;
    const { view } = this;
    const isForSavingOnly = record.tab === SAVE_ONLY_TAB;
    view.setPage('c_item', isForSavingOnly);
    const { turnsAll, doesNotAskAgain } = lastCardChoice();
    view.setPage('c_choose', turnsAll);
    view.getChild('btn_set').selected = doesNotAskAgain;
    this.showCost();
    for (const change of MODE_CHANGES) GameEventManager.on(change, this, this.showCost);
    return true;
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.FB_INTERIOR_UPDATE);
  }

  private showCost(): void {
    const { view } = this;
    const cardsPrice = TurnOverData.getAllCost(FBInteriorLogic.getMopupValue(HERO_TRIALS));
    view.getChild('btn_all').title = TemplateReader.getLanguageById2(ALL_FOR_TEXT, cardsPrice);
    const trials = FBInteriorLogic.rows.find(({ id }) => id === HERO_TRIALS);
    view.getChild('text_cost').text = String(trials ? sweepCost(trials, this.turnsAll) : 0);
  }

  /** Whether the player has chosen to turn over all cards, not only the free ones. */
  private get turnsAll(): boolean {
    return this.view.getController('c_choose').selectedIndex === 1;
  }

  /** Stores the choice and closes the window. With `doesNotAskAgain`, later sweeps use the choice without asking. */
  private saveChoice(doesNotAskAgain: boolean): void {
    saveCardChoice(this.turnsAll, doesNotAskAgain);
    this.closeInterfaceAndRestore();
  }

  /** Stores the choice and starts the sweep. */
  private confirm(): void {
    // Read before the window closes.
    const { okHandler: startSweep } = this.record;
    const { turnsAll } = this;
    this.saveChoice(this.view.getChild('btn_set').selected);
    startSweep?.(turnsAll);
  }
}
