import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting, type SettingId } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { Marked } from '../../player/Marked';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto } from '../../proto/Proto';
import { fillPrizes } from '../../ui/widgets/rewardStrip';
import { showRewards } from '../../ui/widgets/showRewards';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { ActivityRecruitSubLogic, BOTH_PASSES } from '../ActivityRecruitSubLogic';
import { getDataByPanelID } from '../heldActivities';
import { drawDayBox } from '../offerCard';
import { drawSaleButton, drawStateButton } from '../stateButton';

/** Id of the reward box for owners of both passes. */
const BOTH_PASSES_BOX = 41009;

interface Pass {
  name: TextId;
  rewards: SettingId;
  /** Rewards for players who cannot choose their recruits. */
  otherRewards: SettingId;
  days: SettingId;
  product: number;
}

const PASSES: Record<number, Pass> = {
  1: {
    name: 108503,
    rewards: 915087,
    otherRewards: 915031,
    days: 915030,
    product: GameDataConfig.ACTIVTYU_RECRUIT_SUB,
  },
  2: {
    name: 108504,
    rewards: 915088,
    otherRewards: Setting.GREAT_PASS_WITHOUT_CHOICE,
    days: 920003,
    product: GameDataConfig.ACTIVTYU_RECRUIT_SUB_2,
  },
};

/** Sells two passes. A pass gives recruitment rewards at once, and again every day. */
export class ActivityRecruitSub extends ActivityPage<'Activity/RecruitSub'> {
  protected override readonly background = 'tavern';
  protected override readonly hero = 1001;
  private type = 1;

  constructor() {
    super('Activity/RecruitSub');
    const tabs = this.view.getChild('lst_rewards3');
    tabs.on('clickitem', this, () => this.choose(tabs.selectedIndex + 1));
  }

  override onDisplay(record: ActivityParam): boolean {
    const { m_data } = ActivityRecruitSubLogic;
    // Rewards that the player received before the page opened are not shown again.
    for (const pass of Object.values(m_data))
      Object.assign(pass, { oldOpen: pass.isOpen, oldGetReward: pass.isGetRewrad });
    this.type = record.tab || 1;
    const isShown = super.onDisplay(record);
    const redraw = () => this.binding.update();
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerGetComRwdSignReq, this, redraw);
    return isShown;
  }

  private choose(type: number): void {
    this.type = type;
    this.binding.update();
  }

  refresh(): void {
    const kinds = isOpen(FunctionManageIdx.ACTIVITY_RECRUIT_SUB2) ? [1, 2] : [1];
    if (!kinds.includes(this.type)) this.type = 1;
    const { view, type } = this;
    const { m_data } = ActivityRecruitSubLogic;
    const pass = m_data[type];
    if (!pass) return;
    const tabs = view.getChild('lst_rewards3');
    tabs.setRenderer(this, (index: number, item: UiOf<'Activity/RecruitSub.lst_rewards3_item'>) => {
      const { isOpen: holds, isGetRewrad } = m_data[kinds[index]];
      item.getChild('title').text = TemplateReader.getLanguageById(PASSES[kinds[index]].name);
      item.showRedPoint(!!holds && !isGetRewrad);
    });
    tabs.numItems = kinds.length;
    tabs.selectedIndex = kinds.indexOf(type);

    const { days, product } = PASSES[type];
    const [atOnce, daily] = getPageData(PASSES[type]);
    const part = view.getChild('com_pass');
    fillPrizes(part.getChild('lst_rewards'), atOnce, !!pass.isOpen);
    fillPrizes(part.getChild('lst_rewards2'), daily, !!pass.isGetRewrad);
    if (pass.isOpen && !pass.oldOpen) showRewards(atOnce);
    if (pass.isGetRewrad && !pass.oldGetReward) showRewards(daily);
    Object.assign(pass, { oldOpen: pass.isOpen, oldGetReward: pass.isGetRewrad });
    part.getChild('text_time').text = TemplateReader.getLanguageById2(
      Text.DAYS,
      pass.isOpen ? pass.leftDay : numberSetting(days),
    );
    const button = part.getChild('btn_add');
    const claim = () => ActivityRecruitSubLogic.sendGetRewardRecruitSub(type);
    if (pass.isOpen) drawStateButton(button, pass.isGetRewrad ? CLAIMED : CLAIMABLE, { go: null }, claim);
    else drawSaleButton(button, WAITING, { product });
    view.getChild('com_both').visible = kinds.length > 1;
    this.upRwdBtn();
  }

  private upRwdBtn(): void {
    const { m_data } = ActivityRecruitSubLogic;
    const isTaken =
      [1, 2].every((type) => m_data[type].invalidTime > 0) &&
      CharData.checkComRwdSign(BOTH_PASSES, Marked.THIS_GAME_DAY);
    const status = ActivityRecruitSubLogic.getSpeRedPoint() ? CLAIMABLE : isTaken ? CLAIMED : WAITING;
    const box = this.view.getChild('com_both').getChild('btn_reward');
    drawDayBox(box, { title: '', rewards: '', status }, () => PlayerLogic.sendPlayerComRwdSign('recruitSpe', ''));
    if (status === CLAIMABLE) return;
    const param = JSON.stringify({ rwds: TemplateReader.getRateBoxItemArray(BOTH_PASSES_BOX) ?? [] });
    box.offAll(box);
    box.onClick(box, () => openPanel(PanelManageIdx.ACTIVITY_RWDPRETIP, { param }));
  }
}

/** Rewards of a pass: first those that are paid at once, then those of every day. */
function getPageData({ rewards, otherRewards }: Pass): string[] {
  const canChoose = HeroData.heroIDary.length || getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_RECRUIT);
  return TemplateReader.getGameConfig(CharData.isTV() || !canChoose ? otherRewards : rewards).split('|');
}
