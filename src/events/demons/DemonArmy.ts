import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { text } from '../../core/languageText';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { VipData } from '../../shop/VipData';
import { VipLogic } from '../../shop/VipLogic';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComRanking1 } from '../../ui/widgets/ComRanking1';
import { drawHpBar } from '../boss/hpBar';
import { EveDemonArmyData } from '../EveDemonArmyData';
import { EveDemonArmyLogic } from '../EveDemonArmyLogic';
import { WorldBossData } from '../WorldBossData';
import { attackState, damageProgress } from './demonRules';
import { buildScene } from './demonScene';
import { MessageBoxKind } from '../../core/MessageBoxKind';

// All players of the server fight against an army of demons, which has a common health. Each player has some attempts a
// day, and the highest damage of one attempt decides which reward boxes he can open.
//
// `drawArmy` shows the army and the boxes whenever the server has sent new data. A tap on the button (`attack`) opens
// the choice of a team and then the battle. When the player returns from there, `showDamage` shows his damage.

const { API } = Proto;
const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;
const BUY_FOR_TEXT = 1106020;
const ATTEMPTS_TEXT = 1106022;
const BOXES = ['com_box1', 'com_box2', 'com_box3'] as const;
/** Pages of the controller "cState" for a reward box. */
enum BoxPage {
  NOT_REACHED,
  CLAIMABLE,
  TAKEN,
}
/** Index of the player's own hero in `HeroAniArr`. */
const OWN_FIGURE = 2;
/** Direction in which the heroes look. */
const RIGHT = 2;
/** Kind and table column of the limit for purchased attempts, which depends on the player's VIP level. */
const PURCHASES_VIP_TYPE = 32;
const PURCHASES_VIP_COLUMN = 'buyDragon';
const NO_SUCH_LEVEL = -1;
/** Time in which the window for the team closes before the battle is requested. */
const CLOSE_DELAY_MS = 200;
export const HELP_SEEN = 'DEMOA-ARMY-DISPLAYER-SUCCESS';

/** Messages after which the army, the rewards or the attempts may have changed. */
const ARMY_MESSAGES = [
  API.ProtoWorldBoss_DemonArmyTrialInfoReq,
  API.ProtoWorldBoss_DemonArmyTrialRewardReq,
  API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
  API.ProtoCampaign_CampaignGetBuyCountReq,
] as const;

/** Common options of the message boxes about further attempts. */
const QUESTION = { popupID: MessageBoxID.EVE_DEMON_ARMY, state: MessageBoxKind.QUESTION };

/** Number of attempts that the player can buy each day at his VIP level. */
const purchaseLimit = () => VipData.getVipAnyTimes(PURCHASES_VIP_TYPE);

const isLimitHigherWithVip = () => VipData.getNextVipLv(PURCHASES_VIP_COLUMN, purchaseLimit()) !== NO_SUCH_LEVEL;

/** Dialog of the demon army. */
export class DemonArmy extends QF_Dialog<'AcEvent/Dragon'> {
  private readonly HeroAniArr: GameAniBase[];
  private readonly ranking = new ComRanking1();

  constructor() {
    super('AcEvent/Dragon');
    const { view } = this;
    this.HeroAniArr = buildScene(view.getChild('com_battle'), this.trial.HeroAniIdArr);
    view.getChild('btn_attack').onClick(this, this.attack);
    BOXES.forEach((name, slot) => view.getChild(name).onClick(this, this.onBox, [slot]));
  }

  private get trial(): EveDemonArmyData {
    return EveDemonArmyData.inst;
  }

  // Drawing the dialog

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
    this.drawBoxes();
    this.drawAttack();
  }

  /** Draws the reward boxes, which the player opens by his highest damage in one battle. */
  private drawBoxes(): void {
    const { view, trial } = this;
    const { currDAtkRawardTMArr: rewards, maxDamage } = trial;
    BOXES.forEach((name, slot) => {
      const reward = rewards[slot];
      const box = view.getChild(name);
      box.visible = !!reward;
      if (!reward) return;
      box.title = ComFunConfig.frameValue(reward.damage);
      const reachedPage = trial.isTaken(reward.id) ? BoxPage.TAKEN : BoxPage.CLAIMABLE;
      box.setPage('cState', maxDamage < reward.damage ? BoxPage.NOT_REACHED : reachedPage);
    });
    const progress = view.getChild('bar_rewards');
    progress.max = 100;
    progress.value = damageProgress(maxDamage, rewards);
  }

  /** Called every second: shows whether the player can attack now, must wait, or can buy another attempt. */
  private drawAttack(): void {
    const { view, secondsToWait } = this;
    const { count: attempts, minHp: health } = this.trial;
    const bought = VipData.getBuyCount(TYPE);
    const mayBuy = bought < purchaseLimit() || isLimitHigherWithVip();
    view.setPage('c_atk', attackState({ health, attempts, mayBuy, mustWait: secondsToWait > 0 }));
    const allAttempts = VipData.getFreeValue(TYPE) + bought;
    view.getChild('text_num').text = text(ATTEMPTS_TEXT, `${Math.max(0, attempts)}/${allAttempts}`);
    view.getChild('text_time').text = text(Text.SECONDS, secondsToWait);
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

  // The player's actions

  /** Seconds until the player may attack again. */
  private get secondsToWait(): number {
    return Math.max(0, Math.ceil(this.trial.nextBattleTime - CharData.time));
  }

  /** Opens the selection of the team, and then the battle. Without an attempt left, offers another one. */
  private attack(): void {
    if (this.trial.count <= 0) {
      this.buyAttempt();
      return;
    }
    if (this.secondsToWait > 0) {
      prompt(text(Text.NEXT_CHALLENGE_IN, text(Text.SECONDS, this.secondsToWait)));
      return;
    }
    const requestBattle = () => ManageBasis.classes.CampaginLogic.reqBattleInfo(TYPE, 0);
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: TYPE,
      aryHero: heroCandidates(),
      // The window for the team closes before the battle is requested.
      hCallback: Callback.of(null, () => timer.once(CLOSE_DELAY_MS, this, requestBattle)),
    });
  }

  /** Offers another attempt for gold. At the limit of the player's VIP level, offers a higher level if that helps. */
  private buyAttempt(): void {
    const arePaymentsHidden = SysGameConfig.NOSHOWPAYFLAG;
    if (arePaymentsHidden) return;
    const bought = VipData.getBuyCount(TYPE);
    if (bought < purchaseLimit()) {
      const price = TemplateReader.getPurchaseCost(TYPE, bought);
      openPanel(P.COMMON_MESSAGEBOX, {
        ...QUESTION,
        title: text(Text.NOTICE),
        state: MessageBoxKind.HIDEABLE_QUESTION,
        price,
        about: () => VipData.getBuyCount(TYPE),
        content: text(BUY_FOR_TEXT, price),
        okHandler: Callback.of(null, () => this.payForAttempt(price)),
      });
    } else if (isLimitHigherWithVip())
      openPanel(P.COMMON_MESSAGEBOX, {
        ...QUESTION,
        title: text(Text.NOTICE),
        content: text(Text.MORE_WITH_HIGHER_VIP),
        okHandler: Callback.of(null, () => openPanel(P.RECHARGE_DLG)),
      });
    else
      openPanel(P.COMMON_MESSAGEBOX, { ...QUESTION, title: text(Text.NOTICE), content: text(Text.NONE_TO_BUY_TODAY) });
  }

  /** Buys an attempt and uses it at once. */
  private payForAttempt(price: number): void {
    if (!CharData.isShortOfGold(price)) VipLogic.sendCampaignTogetherBuyPurchase(TYPE, Callback.of(this, this.attack));
  }

  /** Claims a reward box, or shows what is in it. */
  private onBox(slot: number): void {
    const { id, damage, reward } = this.trial.currDAtkRawardTMArr[slot];
    const canClaim = this.trial.maxDamage >= damage && !this.trial.isTaken(id);
    if (canClaim) EveDemonArmyLogic.sendDemonArmyTrialReward(id);
    else openPanel(P.COMMON_BOXREVIEW, { reward, ArrowState: 2, BoxCom: this.view.getChild(BOXES[slot]) });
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
