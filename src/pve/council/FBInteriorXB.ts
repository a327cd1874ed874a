import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { FBInteriorLogic } from './FBInteriorLogic';
import { InstanceXBLogic } from '../treasureHunt/InstanceXBLogic';
import { FBInteriorID } from './interiorRules';

const { XB } = FBInteriorID;
const NAME_TEXT = 901002;
const POWER_TEXT = 920018;
/** Position of the chosen ruins in the settings of the treasure hunt. */
const STAGE_FIELD = 0;
/** Pages of the shared window for the treasure hunt, which has a cost but no chapters. */
const WITHOUT_CHAPTERS_PAGE = 0;
const WITH_COST_PAGE = 1;

/** Pages of `c_choose` for ruins. */
enum ChoicePage {
  SELECTABLE,
  SELECTED,
}

/** Chooses the ruins that the war council sweeps (rewards without a battle), among those already explored. */
export class FBInteriorXB extends QF_Window<'ImperialHouse/win_choose'> {
  private ruins: RowOf<typeof TemplateReader.FB_DRUM>[] = [];

  constructor() {
    super('ImperialHouse/win_choose');
    this.view.setPage('c_state', WITHOUT_CHAPTERS_PAGE);
    this.view.getChild('lis_item').setRenderer(this, this.drawRuins);
  }

  /** Shows the explored ruins, scrolled to those that the war council sweeps now. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.update();
    const indexOfChosen = this.ruins.findIndex(({ id }) => id === FBInteriorLogic.sweptStage(XB));
    if (this.ruins.length && !record?.isBack()) this.view.getChild('lis_item').scrollToView(Math.max(0, indexOfChosen));
    GameEventManager.on(GameEventType.INSTANCE_XB_UPDATE, this, this.update);
    return true;
  }

  private update(): void {
    const { curPass: nextToExplore = 0 } = InstanceXBLogic.inst.m_data ?? {};
    this.ruins = TemplateReader.getTemplateArray(TemplateReader.FB_DRUM).filter(({ id }) => id < nextToExplore);
    this.view.getChild('lis_item').numItems = this.ruins.length;
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.FB_INTERIOR_UPDATE);
  }

  /**
   * Draws ruins with the rewards of a sweep and the power that it uses up. Buttons choose these ruins and open the
   * treasure hunt.
   */
  private drawRuins(index: number, item: UiOf<'ImperialHouse/win_choose.lis_item_item'>): void {
    const { id, name, rewards: rewardsPerPoint, swapsteps: neededPower } = this.ruins[index];
    const isSelected = id === FBInteriorLogic.sweptStage(XB);
    item.name = `stage_${id}`;
    item.setPage('c_show', WITH_COST_PAGE);
    item.setPage('c_choose', isSelected ? ChoicePage.SELECTED : ChoicePage.SELECTABLE);
    item.getChild('text_title').text = TemplateReader.getLanguageById2(NAME_TEXT, name);
    const power = InstanceXBLogic.inst.m_data?.curPower ?? 0;
    item.getChild('text_cost').text = TemplateReader.getLanguageById2(POWER_TEXT, `${power}/${neededPower}`);
    fillRewards(item.getChild('list_rewards'), multiplyRewards(rewardsPerPoint, neededPower));
    const chooseButton = item.getChild('btn_choose');
    chooseButton.offAll(this);
    chooseButton.onClick(this, () => {
      FBInteriorLogic.setSetting(XB, STAGE_FIELD, id);
      // Redraws all ruins: the previous choice loses its mark.
      this.view.getChild('lis_item').numItems = this.ruins.length;
    });
    const goButton = item.getChild('btn_go');
    goButton.offAll(this);
    goButton.onClick(this, () => openPanel(PanelManageIdx.INSTANCE_XB));
  }
}

/** Multiplies the amounts of rewards in the form "type:id:amount,…". */
const multiplyRewards = (rewards: string, count: number): string =>
  rewards
    .split(',')
    .map((reward) => {
      const [type, id, amount] = reward.split(':');
      return `${type}:${id}:${Number(amount) * count}`;
    })
    .join();
