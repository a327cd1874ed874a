import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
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
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;
const BUY_FOR_TEXT = 1106020;
const ATTEMPTS_TEXT = 1106022;
const BOXES = ['com_box1', 'com_box2', 'com_box3'] as const;
const FIGURE_COUNT = 12;
/** Index of the player's own hero in `HeroAniArr`. */
const OWN_FIGURE = 2;
const RIGHT = 2;
const LEFT = 6;
const PURCHASES_VIP_TYPE = 32;
const COLUMN = 'buyDragon';
const CLOSE_DELAY_MS = 200;
export const HELP_SEEN = 'DEMOA-ARMY-DISPLAYER-SUCCESS';

const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);

/** Dialog of the demon army: its health, the player's highest damage with its rewards, and the button to the battle. */
export class DemonArmy extends QF_Dialog<'AcEvent/Dragon'> {
  private readonly HeroAniArr: GameAniBase[] = [];
  private readonly ranking = new ComRanking1();

  constructor() {
    super('AcEvent/Dragon');
    const { view } = this;
    this.buildScene();
    view.getChild('btn_attack').onClick(this, this.attack);
    BOXES.forEach((name, slot) => view.getChild(name).onClick(this, this.onBox, [slot]));
  }

  private get trial(): EveDemonArmyData {
    return EveDemonArmyData.inst;
  }

  // Animated heroes in the picture of the battle

  private buildScene(): void {
    const scene = this.view.getChild('com_battle') as UiComponent;
    const markers = Array.from({ length: FIGURE_COUNT }, (_, i) => scene.findChild(`point_${i + 1}`)!);
    for (let number = 1, marker; (marker = scene.findChild(`boss_${number}`)); number++) markers.push(marker);
    markers.forEach((marker, i) => {
      const isBoss = i >= FIGURE_COUNT;
      const shadow = UiPackage.create('Common', 'shadow')!;
      shadow.setPivot(0.5, 0.5, true);
      shadow.setXY(marker.x, marker.y);
      shadow.setScale(marker.scaleX, marker.scaleY);
      scene.addChild(shadow);
      const figure = new GameAniBase();
      figure.position.set(marker.x, marker.y);
      figure.scale.set(marker.scaleX, marker.scaleY);
      figure.setData(
        isBoss ? Number(marker.data) : this.trial.HeroAniIdArr[i],
        isBoss ? LEFT : RIGHT,
        BattleConfig.UNIT_BEHAVIOR_STAND,
      );
      this.HeroAniArr.push(figure);
    });
    for (const figure of this.HeroAniArr) scene.node.addChild(figure);
    const card = scene.findChild('com_player')!;
    scene.addChild(card);
  }

  // Drawing the dialog

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const place = this.view.getChild('lod_Ranking');
    this.ranking.onDisplay(place);
    this.ranking.m_comBase?.setSize(place.width, place.height);
    EveDemonArmyLogic.sendDemonArmyTrialGetInto();
    EveDemonArmyLogic.sendDemonArmyTrialInfo();
    EveDemonArmyLogic.sendDemonArmyTrialRank();
    this.drawPlayer();
    this.drawArmy();
    this.drawRanking();
    for (const code of [
      API.ProtoWorldBoss_DemonArmyTrialInfoReq,
      API.ProtoWorldBoss_DemonArmyTrialRewardReq,
      API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
      API.ProtoCampaign_CampaignGetBuyCountReq,
    ])
      GameEventManager.onMsg(code, this, this.drawArmy);
    GameEventManager.onMsg(API.ProtoWorldBoss_DemonArmyTrialRankReq, this, this.drawRanking);
    GameEventManager.onMsg(API.ProtoWorldBoss_DemonArmyTrialBattleReq, this, this.showDamage);
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.showDamage);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.drawAttack);
    for (const figure of this.HeroAniArr) figure.resume();
    return true;
  }

  /** When a new day begins, `EveDemonArmyLogic` requests everything except the ranking. */
  protected override onNewDay(): void {
    EveDemonArmyLogic.sendDemonArmyTrialRank();
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (!GameLocalStorage.getItem(HELP_SEEN)) this.onClickHelp();
  }

  override socketReconnect(): void {
    EveDemonArmyLogic.sendDemonArmyTrialGetInto();
    EveDemonArmyLogic.sendDemonArmyTrialInfo();
  }

  override onClickHelp(): void {
    openPanel(P.DEMON_ARMY_DESCRIPTIONWINDOW);
  }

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

  private drawArmy(): void {
    const { view } = this;
    const { currDInvasionTM: army, currDAtkRawardTMArr: prizes, maxDamage, minHp, maxHp } = this.trial;
    view.getChild('text_name').text = army?.name ?? '';
    view.getChild('text_lv').text = army ? `Lv.${army.lv}` : '';
    view.getChild('text_damage_num').text = ComFunConfig.frameValue(maxDamage);
    const percent = maxHp ? (100 * minHp) / maxHp : 0;
    drawHpBar(view.getChild('bar_hp'), WorldBossData.inst.getBossHpBar(percent, army?.hpNum ?? 0));
    view.getChild('text_desc').text = splitList(army?.desc, '$')
      .map((trait) => trait.split('|')[1])
      .join('\n');
    BOXES.forEach((name, slot) => {
      const prize = prizes[slot];
      const box = view.getChild(name);
      box.visible = !!prize;
      if (!prize) return;
      box.title = ComFunConfig.frameValue(prize.damage);
      box.setPage('cState', maxDamage < prize.damage ? 0 : this.trial.isTaken(prize.id) ? 2 : 1);
    });
    const progress = view.getChild('bar_rewards');
    progress.max = 100;
    progress.value = damageProgress(maxDamage, prizes);
    this.drawAttack();
  }

  private drawAttack(): void {
    const { view } = this;
    const { count, minHp } = this.trial;
    const bought = VipData.getBuyCount(TYPE);
    const allowed = VipData.getVipAnyTimes(PURCHASES_VIP_TYPE);
    const mayBuy = bought < allowed || VipData.getNextVipLv(COLUMN, allowed) !== -1;
    view.setPage('c_atk', attackState({ health: minHp, attempts: count, mayBuy, mustWait: this.secondsToWait > 0 }));
    view.getChild('text_num').text = text(
      ATTEMPTS_TEXT,
      `${Math.max(0, count)}/${VipData.getFreeValue(TYPE) + bought}`,
    );
    view.getChild('text_time').text = text(Text.SECONDS, this.secondsToWait);
    view.getChild('text_cost').text = String(TemplateReader.getPurchaseCost(TYPE, bought));
  }

  /** Shows the damage once, when the player has returned from the battle. */
  private showDamage(): void {
    if (ManageBasis.PanelManage.IsPanelShow(P.SCENE_JUMP_ANIM) || this.trial.Battledamage <= 0) return;
    this.view.getChild('text_damage').text = `-${this.trial.Battledamage}`;
    this.view.getTransition('ani_show').play();
    this.trial.Battledamage = 0;
    EveDemonArmyLogic.sendDemonArmyTrialRank();
  }

  // The player's actions

  /** Seconds until the player may attack again. */
  private get secondsToWait(): number {
    return Math.max(0, Math.ceil(this.trial.nextBattleTime - CharData.time));
  }

  private attack(): void {
    if (this.trial.count <= 0) {
      this.buyAttempt();
      return;
    }
    if (this.secondsToWait > 0) {
      prompt(text(Text.NEXT_CHALLENGE_IN, text(Text.SECONDS, this.secondsToWait)));
      return;
    }
    const fight = () => ManageBasis.classes.CampaginLogic.reqBattleInfo(TYPE, 0);
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: TYPE,
      aryHero: heroCandidates(),
      hCallback: Callback.of(null, () => timer.once(CLOSE_DELAY_MS, this, fight)),
    });
  }

  private buyAttempt(): void {
    if (SysGameConfig.NOSHOWPAYFLAG) return;
    const bought = VipData.getBuyCount(TYPE);
    const box = { popupID: MessageBoxID.EVE_DEMON_ARMY, title: text(Text.NOTICE) };
    const allowed = VipData.getVipAnyTimes(PURCHASES_VIP_TYPE);
    if (bought < allowed) {
      const price = TemplateReader.getPurchaseCost(TYPE, bought);
      const buy = () => {
        if (CharData.isShortOfGold(price)) return;
        VipLogic.sendCampaignTogetherBuyPurchase(TYPE, Callback.of(this, this.attack));
      };
      openPanel(P.COMMON_MESSAGEBOX, {
        ...box,
        state: MessageBoxKind.HIDEABLE_QUESTION,
        price,
        about: () => VipData.getBuyCount(TYPE),
        content: text(BUY_FOR_TEXT, price),
        okHandler: Callback.of(null, buy),
      });
    } else if (VipData.getNextVipLv(COLUMN, allowed) !== -1)
      openPanel(P.COMMON_MESSAGEBOX, {
        ...box,
        state: MessageBoxKind.QUESTION,
        content: text(Text.MORE_WITH_HIGHER_VIP),
        okHandler: Callback.of(null, () => openPanel(P.RECHARGE_DLG)),
      });
    else
      openPanel(P.COMMON_MESSAGEBOX, { ...box, state: MessageBoxKind.QUESTION, content: text(Text.NONE_TO_BUY_TODAY) });
  }

  private onBox(slot: number): void {
    const { id, damage, reward } = this.trial.currDAtkRawardTMArr[slot];
    if (this.trial.maxDamage >= damage && !this.trial.isTaken(id)) EveDemonArmyLogic.sendDemonArmyTrialReward(id);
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
