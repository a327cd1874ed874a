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
import type { WMapCitySweepingData } from './WMapCitySweepingData';
import { WorldMapLogic } from './WorldMapLogic';

const { API } = Proto;
const OWNED_TEXT = 501079;
const NEEDED_TEXT = 501080;
const HELP_TEXT = 9900032;
const SWEEPS_AT_ONCE = 10;

const idOf = (reward: string) => Number(reward.split(':')[1]);

/**
 * Window that sweeps a hero stage (repeats it without a battle): once, several times, or until the player has enough of
 * an item.
 */
export class WMapCitySweeping extends QF_Window<'WolrdMap/WMapCitySweeping'> {
  private stage = 0;
  private foodPerSweep = 0;
  private rewards: string[] = [];
  private itemId = 0;
  private itemNum = 0;
  /** Number of wanted items that one sweep (repetition without a battle) brings. */
  private itemsPerSweep = 1;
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

  override onDisplay(record: WMapCitySweepingData): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.FBCITYHERO, record.fbid);
    if (!row) return false;
    super.onDisplay(record);
    this.visible = true;
    this.stage = record.fbid;
    this.foodPerSweep = Math.max(1, row.battleFood);
    this.training = record.training;
    this.rewards = splitList(row.rewards_show1);
    const place =
      record.neddItemID && record.neddItemNum
        ? this.rewards.findIndex((reward) => idOf(reward) === record.neddItemID)
        : -1;
    this.itemId = place < 0 ? 0 : record.neddItemID;
    this.itemNum = place < 0 ? 0 : record.neddItemNum;
    if (place >= 0) {
      this.itemsPerSweep = costCount(this.rewards[place]);
      this.rewards.splice(place, 1);
    }
    this.redraw();
    GameEventManager.onMsg(API.ProtoInstance_InstanceMopupInstReq, this, this.closeInterface);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => {
      if (code === API.ProtoInstance_InstanceMopupInstReq) this.visible = true;
    });
    return true;
  }

  protected override belongingsChanged(): void {
    this.redraw();
  }

  private get missingItems(): number {
    return this.itemId ? Math.max(0, this.itemNum - ComFunConfig.getOwned(this.itemId)) : 0;
  }

  /** Number of sweeps (repetitions without a battle) that the second button does; limited by the army food. */
  private get sweepCount(): number {
    const wanted = this.missingItems ? Math.ceil(this.missingItems / this.itemsPerSweep) : SWEEPS_AT_ONCE;
    return Math.min(wanted, Math.floor(CharData.armyFood / this.foodPerSweep)) || 1;
  }

  private redraw(): void {
    const { view } = this;
    const times = (count: number) => TemplateReader.getLanguageById(Text.SWEEPS, [count]);
    view.setPage('c_Show', this.itemId ? 0 : 1);
    view.getChild('butn_Sweeping1').title = times(1);
    view.getChild('butn_Sweeping10').title = this.missingItems
      ? TemplateReader.getLanguageById(Text.UNTIL_ENOUGH)
      : times(this.sweepCount);
    if (this.itemId) {
      const color = this.missingItems ? GameDataConfig.RGB_C_RED2 : GameDataConfig.RGB_C_GREEN2;
      ComSlot.setComSlot(view.getChild('icon'), `${GameDataConfig.COST_TYPE_ITEM}:${this.itemId}:1`);
      view.getChild('text_now').text = TemplateReader.getLanguageById(OWNED_TEXT, [
        ComFunConfig.frameColor(ComFunConfig.getOwned(this.itemId), color),
      ]);
      view.getChild('text_need').text = TemplateReader.getLanguageById(NEEDED_TEXT, [this.itemNum]);
      view.getChild('text_tips').visible = !this.missingItems;
    }
    view.getChild('lst_item').numItems = this.rewards.length;
    const owned = CharData.armyFood;
    const show = (text: UiText, value: number) => {
      text.text = ComFunConfig.frameValue(value);
      text.color =
        owned < this.foodPerSweep ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
    };
    show(view.getChild('ltx1'), owned);
    show(view.getChild('text_swCost1'), this.foodPerSweep);
    for (const name of ['text_swCost2', 'text_swCost3'] as const)
      show(view.getChild(name), this.sweepCount * this.foodPerSweep);
  }

  /**
   * The window with the results can start further sweeps while this window is open but hidden. If a sweep fails, this
   * window is shown again.
   */
  CitySweeping(count: number): void {
    const owned = CharData.armyFood;
    if (owned < this.foodPerSweep) {
      this.visible = true;
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
        itemID: GameDataConfig.RESOURCE_ID_FOOD,
        demandNum: this.foodPerSweep * count,
      });
      return;
    }
    const { stage: fbid, itemId: neddItemID, itemNum: neddItemNum, training, missingItems: missing } = this;
    const untilEnough = count === SWEEPS_AT_ONCE && missing > 0;
    const most = untilEnough ? Math.floor(owned / this.foodPerSweep) : count;
    WorldMapLogic.sendMopupInst(fbid, most, untilEnough ? `${neddItemID}:${missing}` : '', (passes) => {
      const enough = ComFunConfig.getOwned(neddItemID) < neddItemNum ? 2 : 1;
      const result = untilEnough ? { type: enough, type2: enough } : { type: passes === most ? 3 : 2 };
      return { fbid, neddItemID, neddItemNum, ...training, ...result };
    });
  }

  override onHide(): void {
    super.onHide();
    this.itemId = this.itemNum = 0;
    this.view.getChild('lst_item').numItems = 0;
  }
}
