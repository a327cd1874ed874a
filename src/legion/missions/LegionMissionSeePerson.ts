import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { LegionMission_PersonItem } from '../LegionMission_Person';
import { earnsPerfect } from '../personMissions';
import { finishPrice } from './missionRules';

const ASK_FINISH = 601731;
const [UNDER_WAY, BACK] = [1, 2];

/** Heroes on their way: when they come back, what they bring, and what ends it at once. */
export class LegionMissionSeePerson extends QF_Window<'Common/com_presontask_infor'> {
  private missionId = 0;

  constructor() {
    super('Common/com_presontask_infor');
    this.view.getChild('btn_get').onClick(this, () => LegionLogic.sendGetPersonReward(this.missionId));
    this.view.getChild('btn_quick').onClick(this, this.askToFinish);
  }

  private get mission(): LegionMission_PersonItem | undefined {
    const { aryItem } = LegionData.inst.m_pLegionMission_Person;
    return aryItem.find(({ id, aryHeroID }) => id === this.missionId && aryHeroID.length > 0);
  }

  private get row() {
    return TemplateReader.getTemplateById(TemplateReader.FACTION_PERSON_MISSION, this.missionId)!;
  }

  private get price(): number {
    return finishPrice(this.row, (this.mission?.finishTime ?? 0) - ManageBasis.CharData.time);
  }

  override onDisplay(record: ComPublicData): boolean {
    this.missionId = Number(String(record.param).split(':')[0]);
    if (!this.mission) return false;
    super.onDisplay(record);
    this.update();
    GameEventManager.on(GameEventType.LEGION_MISSION_PERSON_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    return true;
  }

  private update(): void {
    const { mission, row, view } = this;
    if (!mission) {
      this.closeInterface();
      return;
    }
    this.setTitle({ strTitle: row.name });
    const rewards =
      earnsPerfect(mission) && row.rewards_perfect ? `${row.rewards_perfect},${row.rewards}` : row.rewards;
    fillRewards(view.getChild('lis_reward1'), rewards);
    fillRewards(view.getChild('lis_hero'), mission.aryHeroID.map((id) => `${ComSlot.HERO}:${id}:1`).join(','));
    this.tick();
  }

  private tick(): void {
    const { mission, row, view } = this;
    if (!mission) return;
    const left = Math.max(0, mission.finishTime - ManageBasis.CharData.time);
    view.setPage('c_type', left ? UNDER_WAY : BACK);
    view.getChild('pro_time').max = row.time;
    view.getChild('pro_time').value = row.time - left;
    view.getChild('text_time').text = ComFunConfig.frameTime(left);
    view.getChild('text_cost').text = String(this.price);
  }

  private askToFinish(): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 0,
      popupID: MessageBoxID.LEGION_MISSION_PERSON,
      content: TemplateReader.getLanguageById2(ASK_FINISH, this.price),
      okHandler: Callback.of(null, () => LegionLogic.sendGetPersonReward(this.missionId, 1)),
    });
  }
}
