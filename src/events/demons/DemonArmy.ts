import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { text } from '../../core/languageText';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComRanking1 } from '../../ui/widgets/ComRanking1';
import { drawHpBar } from '../boss/hpBar';
import { EveDemonArmyData } from '../EveDemonArmyData';
import { EveDemonArmyLogic } from '../EveDemonArmyLogic';
import { WorldBossData } from '../WorldBossData';
import { attackState } from './demonRules';
import { buildScene } from './demonScene';
import { attack, isLimitHigherWithVip, purchaseLimit, secondsToWait } from './attack';
import { bindBoxes, drawBoxes } from './damageBoxes';

// All players of the server fight against an army of demons, which has a common health. Each player has some attempts a
// day, and the highest damage of one attempt decides which reward boxes he can open.
//
// `drawArmy` shows the army and the boxes whenever the server has sent new data. A tap on the button (`attack.ts`) opens
// the choice of a team and then the battle. When the player returns from there, `showDamage` shows his damage.

const { API } = Proto;
const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;
const ATTEMPTS_TEXT = 1106022;
/** Index of the player's own hero in `HeroAniArr`. */
const OWN_FIGURE = 2;
/** Direction in which the heroes look. */
const RIGHT = 2;
export const HELP_SEEN = 'DEMOA-ARMY-DISPLAYER-SUCCESS';

/** Messages after which the army, the rewards or the attempts may have changed. */
const ARMY_MESSAGES = [
  API.ProtoWorldBoss_DemonArmyTrialInfoReq,
  API.ProtoWorldBoss_DemonArmyTrialRewardReq,
  API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
  API.ProtoCampaign_CampaignGetBuyCountReq,
] as const;

/** Dialog of the demon army. */
export class DemonArmy extends QF_Dialog<'AcEvent/Dragon'> {
  private readonly HeroAniArr: GameAniBase[];
  private readonly ranking = new ComRanking1();

  constructor() {
    super('AcEvent/Dragon');
    const { view } = this;
    this.HeroAniArr = buildScene(view.getChild('com_battle'), this.trial.HeroAniIdArr);
    view.getChild('btn_attack').onClick(this, () => attack(this));
    bindBoxes(view);
  }

  private get trial(): EveDemonArmyData {
    return EveDemonArmyData.inst;
  }

  /** Shows what is known about the army, and requests the current state. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const rankingPlace = this.view.getChild('lod_Ranking');
    this.ranking.onDisplay(rankingPlace);
    this.ranking.m_comBase?.setSize(rankingPlace.width, rankingPlace.height);
    this.requestArmy();
    EveDemonArmyLogic.sendDemonArmyTrialRank();
    this.drawPlayer();
    this.drawArmy();
    this.drawRanking();
    for (const code of ARMY_MESSAGES) GameEventManager.onMsg(code, this, this.drawArmy);
    GameEventManager.onMsg(API.ProtoWorldBoss_DemonArmyTrialRankReq, this, this.drawRanking);
    GameEventManager.onMsg(API.ProtoWorldBoss_DemonArmyTrialBattleReq, this, this.showDamage);
    // The damage of a battle is shown after the animation that leads back from the battle.
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.showDamage);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.drawAttack);
    for (const figure of this.HeroAniArr) figure.resume();
    return true;
  }

  /** When a new day begins, `EveDemonArmyLogic` requests everything except the ranking. */
  protected override onNewDay(): void {
    EveDemonArmyLogic.sendDemonArmyTrialRank();
  }

  /** Explains the rules when the player opens the dialog for the first time. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (!GameLocalStorage.getItem(HELP_SEEN)) this.onClickHelp();
  }

  override socketReconnect(): void {
    this.requestArmy();
  }

  /** Requests the state of the army, and from now on also the damage by other players. */
  private requestArmy(): void {
    EveDemonArmyLogic.sendDemonArmyTrialGetInto();
    EveDemonArmyLogic.sendDemonArmyTrialInfo();
  }

  override onClickHelp(): void {
    openPanel(P.DEMON_ARMY_DESCRIPTIONWINDOW);
  }

  /** Shows the player with his title, portrait and name in the picture of the battle. */
  private drawPlayer(): void {
    const card = this.view.getChild('com_battle').getChild('com_player');
    PlayerHeadFrameLogic.updateFrameUI(card.getChild('com_frame'), PlayerHeadFrameLogic.inst.m_nCurID);
    PlayerHeadFrameLogic.updateHead(card.getChild('com_head'));
    card.getChild('text_name').text = LegionData.crossCharName;
    this.HeroAniArr[OWN_FIGURE].setData(CharData.getHeadId, RIGHT, BattleConfig.UNIT_BEHAVIOR_STAND);
  }

  private drawRanking(): void {
    this.ranking.setData(this.trial.RankingInfoMap);
  }

  /** Shows today's army with its health and strengths, and what the player has achieved against it. */
  private drawArmy(): void {
    const { view } = this;
    const { currDInvasionTM: army, maxDamage, minHp: healthLeft, maxHp: fullHealth } = this.trial;
    view.getChild('text_name').text = army?.name ?? '';
    view.getChild('text_lv').text = army ? `Lv.${army.lv}` : '';
    view.getChild('text_damage_num').text = ComFunConfig.frameValue(maxDamage);
    const healthPercent = fullHealth ? (100 * healthLeft) / fullHealth : 0;
    drawHpBar(view.getChild('bar_hp'), WorldBossData.inst.getBossHpBar(healthPercent, army?.hpNum ?? 0));
    // The strengths are "icon|text$icon|text…".
    view.getChild('text_desc').text = splitList(army?.desc, '$')
      .map((strength) => strength.split('|')[1])
      .join('\n');
    drawBoxes(view);
    this.drawAttack();
  }

  /** Called every second: shows whether the player can attack now, must wait, or can buy another attempt. */
  private drawAttack(): void {
    const { view } = this;
    const waitingTime = secondsToWait();
    const { count: attempts, minHp: health } = this.trial;
    const bought = VipData.getBuyCount(TYPE);
    // At his limit, the button can still offer the player a higher VIP level.
    const mayBuy = bought < purchaseLimit() || isLimitHigherWithVip();
    view.setPage('c_atk', attackState({ health, attempts, mayBuy, mustWait: waitingTime > 0 }));
    const freeAttempts = VipData.getFreeValue(TYPE);
    const allAttempts = freeAttempts + bought;
    view.getChild('text_num').text = text(ATTEMPTS_TEXT, `${Math.max(0, attempts)}/${allAttempts}`);
    view.getChild('text_time').text = text(Text.SECONDS, waitingTime);
    view.getChild('text_cost').text = String(TemplateReader.getPurchaseCost(TYPE, bought));
  }

  /** Shows the damage once, when the player has returned from the battle. */
  private showDamage(): void {
    const { trial } = this;
    const isSceneChanging = ManageBasis.PanelManage.IsPanelShow(P.SCENE_JUMP_ANIM);
    if (isSceneChanging || trial.Battledamage <= 0) return;
    this.view.getChild('text_damage').text = `-${trial.Battledamage}`;
    this.view.getTransition('ani_show').play();
    trial.Battledamage = 0;
    EveDemonArmyLogic.sendDemonArmyTrialRank();
  }

  override onHide(): void {
    super.onHide();
    this.ranking.onHide();
    timer.clearAll(this);
    EveDemonArmyLogic.sendDemonArmyTrialSignOut();
    this.view.getTransition('ani_show').stop();
    for (const figure of this.HeroAniArr) figure.pause();
  }
}
