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
const SELECTABLE = 0;
const SELECTED = 1;

/** Chooses the ruins that the war council sweeps (rewards without a battle), among those already explored. */
export class FBInteriorXB extends QF_Window<'ImperialHouse/win_choose'> {
  private stages: RowOf<typeof TemplateReader.FB_DRUM>[] = [];

  constructor() {
    super('ImperialHouse/win_choose');
    this.view.setPage('c_state', 0);
    this.view.getChild('lis_item').setRenderer(this, this.drawStage);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.update();
    const chosen = this.stages.findIndex(({ id }) => id === FBInteriorLogic.stageOf(XB));
    if (this.stages.length && !record?.isBack()) this.view.getChild('lis_item').scrollToView(Math.max(0, chosen));
    GameEventManager.on(GameEventType.INSTANCE_XB_UPDATE, this, this.update);
    return true;
  }

  private update(): void {
    const { m_data } = InstanceXBLogic.inst;
    this.stages = TemplateReader.getTemplateArray(TemplateReader.FB_DRUM).filter(
      ({ id }) => id < (m_data?.curPass ?? 0),
    );
    this.view.getChild('lis_item').numItems = this.stages.length;
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.FB_INTERIOR_UPDATE);
  }

  private drawStage(index: number, item: UiOf<'ImperialHouse/win_choose.lis_item_item'>): void {
    const { id, name, rewards, swapsteps } = this.stages[index];
    item.name = `stage_${id}`;
    item.setPage('c_show', 1);
    item.setPage('c_choose', id === FBInteriorLogic.stageOf(XB) ? SELECTED : SELECTABLE);
    item.getChild('text_title').text = TemplateReader.getLanguageById2(NAME_TEXT, name);
    const power = InstanceXBLogic.inst.m_data?.curPower ?? 0;
    item.getChild('text_cost').text = TemplateReader.getLanguageById2(POWER_TEXT, `${power}/${swapsteps}`);
    fillRewards(item.getChild('list_rewards'), timesText(rewards, swapsteps));
    const choose = item.getChild('btn_choose');
    choose.offAll(this);
    choose.onClick(this, () => {
      FBInteriorLogic.setField(XB, 0, id);
      this.view.getChild('lis_item').numItems = this.stages.length;
    });
    const go = item.getChild('btn_go');
    go.offAll(this);
    go.onClick(this, () => openPanel(PanelManageIdx.INSTANCE_XB));
  }
}

const timesText = (rewards: string, count: number): string =>
  rewards
    .split(',')
    .map((reward) => {
      const [type, id, amount] = reward.split(':');
      return `${type}:${id}:${Number(amount) * count}`;
    })
    .join();
