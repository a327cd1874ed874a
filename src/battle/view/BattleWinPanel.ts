import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { postName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SoundType } from '../../core/SoundType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import { Skeleton } from '../../engine/Skeleton';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { ArenaData } from '../../pvp/ArenaData';
import { UNRANKED } from '../../pvp/arenaRules';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CampaginLogic, type RewardsReply } from '../CampaginLogic';
import { nextBattleOf } from '../nextBattles';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';
import type { BattleWinPanelData } from './BattleWinPanelData';

type DropRow = UiOf<'Battle/CampaignOver.lst_drop_item'>;
type Drop = ReturnType<typeof BagData.ItemTemplateDataToArray>[number] & { first3Star?: boolean };

const COUNT_DOWN_SETTING = 10007;
const WIN_SOUND_DELAY_SETTING = 100146;
const COUNT_TEXT = 104017;
const RESERVE_TEXT = 705009;
const LEGION_EXP_ITEM = 10025;
const MAX_ANIMATION_WAIT_MS = 4000;
const VICTORY_MS = 1500;
const CLOSE_HINT_DELAY_MS = 500;
const MS_BETWEEN_DROPS = 50;
const DROP_ANIMATION_MS = 250;
const EXP_BAR_MS = 500;
const FRAMES_TO_COUNT_UP = 60;
const FIRST_STARS_MARK = 14;
const NO_REWARD = 'invalid';
const TYPES_WITH_STARS = [BattleType.COMBAT_TYPE_ZX, BattleType.COMBAT_TYPE_FB_YXSL, BattleType.COMBAT_TYPE_FB_JDZY];
/** While one of these panels is open, the countdown to the next battle stops. */
const PANELS_THAT_PAUSE = [
  PanelManageIdx.COMMON_MESSAGEBOX,
  PanelManageIdx.COMMON_SOCKET_RECONNECT,
  PanelManageIdx.PLAYER_HEAD,
  PanelManageIdx.BATTLE_DATA_STATS,
  PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP,
  PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP,
  PanelManageIdx.COMMON_PHANTOM_INFOPOPUP,
  PanelManageIdx.BAG_EQUIP_DETAIL,
];

/** Window after a victory: stars, rewards, results of the game mode, and the button for the next battle. */
export class BattleWinPanel extends QF_Window<'Battle/CampaignOver'> {
  private btData!: BattleData;
  private rewardShow = false;
  private rewardShowing = false;
  private assistNow = 0;
  private assistAdd = 0;
  private assistPlay = false;
  private timeDisContinueText = 0;
  private timeDoContinue = 0;
  private timeDoContinueNow = 0;
  private m_arrDrop: Drop[] = [];
  private mc_win: Skeleton | null = null;
  private mc_mvp: Skeleton | null = null;

  constructor() {
    super('Battle/CampaignOver');
    const { view } = this;
    view.getChild('btn_data').onClick(this, this.openStatistics);
    view.getChild('btn_next').onClick(this, this.nextBattle);
    view.getChild('btn_back').onClick(this, this.closeInterface);
    view.onClick(this, this.finishOrClose);
    view.getChild('lst_drop').itemRenderer = (index: number, row: DropRow) => this.drawDrop(index, row);
  }

  private get reply(): RewardsReply | undefined {
    return this.btData.resultServer as RewardsReply | undefined;
  }

  override onDisplay(record: BattleWinPanelData): boolean {
    super.onDisplay(record);
    this.btData = record.data;
    this.init();
    return true;
  }

  private init(): void {
    const { btData: battle, view } = this;
    timer.clearAll(this);
    if (battle.type === BattleType.COMBAT_TYPE_ZX && battle.playType === PlayType.FIGHT)
      CharData.m_nZXBattleLosePower = 0;
    [this.timeDisContinueText, this.timeDoContinue] = config(COUNT_DOWN_SETTING, '2,5').split(',').map(Number);
    this.setMaskAlpha(0.6);
    this.setMaskClick(false);
    for (const name of ['text_continue', 'gp_exp', 'n76', 'text_djs', 'text_title', 'lst_hero', 'btn_close'] as const)
      view.getChild(name).visible = false;
    view.getChild('gp_next').visible = false;
    GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, this, this.panelShown);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.panelHidden);
    stage.on('visibility', this, this.startCountDown);
    view.getChild('bar_exp').max = 100;
    view.getChild('bar_exp').setPage('c_change', 2);
    view.setPage('c_star', 0);
    view.setPage('Legion_boss', 0);
    view.getChild('btn_data').visible = battle.playType !== PlayType.TUTORIAL && !SysGameConfig.GUIDE_ONGOING;
    this.rewardShow = false;
    this.rewardShowing = false;
    battle.nextJudge = false;
    this.m_arrDrop = battle.playType === PlayType.FIGHT ? BagData.ItemTemplateDataToArray(this.reply?.dropStr) : [];
    view.setPage('c_exp', this.amountOf(GameDataConfig.RESOURCE_ID_EXP) ? 1 : 0);
    const onLeft = this.chooseLayout();
    this.playVictory(onLeft);
    this.showMvp();
    this.showAssist();
    const step = SysGameConfig.GUIDE_ONGOING
      ? TemplateReader.getTemplateById(TemplateReader.GUIDE, SysGameConfig.GUIDE_CURSTEPID)
      : undefined;
    if (step?.action === 'getFreeGloryPrivilege') ManageBasis.classes.ActivityPrivilegeLogic.sendFreeGloryPrivilege();
  }

  // Result of the game mode

  /**
   * Fills in the result of the game mode. Returns true if the victory animation is placed on the left of the result.
   */
  private chooseLayout(): boolean {
    const { btData: battle, view, reply } = this;
    const params = reply?.params ?? '';
    const drops = !!reply?.dropStr;
    view.setPage('c_type', 0);
    view.setPage('c_reward', 0);
    view.setPage('c_state', 0);
    if (battle.playType !== PlayType.FIGHT) return false;
    switch (battle.type) {
      case BattleType.COMBAT_TYPE_JJC:
      case BattleType.COMBAT_TYPE_JJCDEF:
        view.setPage('c_type', 1);
        this.rewardShowing = true;
        if (params) this.arenaResult(params);
        return true;
      case BattleType.COMBAT_TYPE_TOWER: {
        view.setPage('c_reward', drops ? 7 : 8);
        this.rewardShowing = drops;
        const [, before, after] = params.split(':');
        if (params) {
          view.getChild('text_floorBefore').text = Number(before)
            ? before
            : TemplateReader.getLanguageById(RESERVE_TEXT);
          view.getChild('text_floorAfter').text = after ?? '';
        }
        return true;
      }
      case BattleType.COMBAT_TYPE_JOBCHALLENGE:
        if (params) this.jobResult(params);
        return true;
      case BattleType.COMBAT_TYPE_DEMON_ARMY: {
        view.setPage('c_reward', 9);
        const [now, best] = params.split(',').map(Number);
        view.getChild('text_damage2').text = ComFunConfig.frameValue2(now || 0);
        view.getChild('text_damage1').text = ComFunConfig.frameValue2(best || 0);
        view.setPage('c_num', now === best);
        return true;
      }
      default:
        view.setPage('c_reward', drops);
        this.rewardShowing = drops;
        if (battle.type === BattleType.COMBAT_TYPE_LEGION_BOSS && params === NO_REWARD) view.setPage('c_reward', 6);
        return drops;
    }
  }

  private arenaResult(params: string): void {
    const { view } = this;
    const [, , before, after] = params.split(':').map((rank) => Number(rank) || UNRANKED);
    view.getChild('text_rankold').text = ArenaData.getIsBelongOhter(before);
    view.getChild('text_rankup').text = ArenaData.transRank(after);
    const rewards = [ArenaData.getReardByRank(before), ArenaData.getReardByRank(after)];
    (['Com_value', 'Com_value_up'] as const).forEach((name, i) => {
      const place = view.getChild(name);
      place.getChild('title').text = rewards[i][2] ?? '';
      place.getChild('icon').url = ResConfig.getUItemIconUrl(rewards[i][1]);
    });
    if (after >= before) view.setPage('c_reward', 4);
    else view.setPage('c_reward', rewards[0][2] === rewards[1][2] ? 3 : 2);
  }

  private jobResult(params: string): void {
    const { view } = this;
    if (params === NO_REWARD) {
      view.setPage('c_reward', 6);
      return;
    }
    const [before, after] = params.split(':');
    view.getChild('text_gz1').text = postName(before);
    view.getChild('text_gz2').text = postName(after);
    ManageBasis.classes.LegionData.inst.m_nLegionMyMarkFlag = true;
    view.setPage('c_reward', 5);
  }

  // Victory animation

  private playVictory(onLeft: boolean): void {
    const { view } = this;
    const place = view.getChild(onLeft ? 'lod_ani_left' : 'lod_ani_mid');
    const play = () => {
      const win = this.mc_win;
      if (!win || win.destroyed || !this.parent) return;
      win.visible = true;
      win.position.set(place.x, place.y);
      if (!win.template) {
        report('the victory animation has no template');
        return;
      }
      timer.once(Number(config(WIN_SOUND_DELAY_SETTING, '0')), this, this.winSound);
      win.play('win', false);
      timer.once(VICTORY_MS, this, this.victoryShown);
    };
    // If the file is already loaded, the callback runs before the window is shown. So the animation starts one frame
    // later.
    const playSoon = () => timer.frameOnce(1, this, play);
    if (this.mc_win?.ready) {
      playSoon();
      return;
    }
    timer.once(MAX_ANIMATION_WAIT_MS, this, this.victoryShown);
    if (!this.mc_win) {
      this.mc_win = new Skeleton();
      this.mc_win.visible = false;
      view.node.addChild(this.mc_win);
    }
    this.mc_win.load(BattleConfig.WIN_SK_RES, Callback.of(this, playSoon));
  }

  private winSound(): void {
    QF_SoundManager.playSound(SoundType.OTHER, 'win');
  }

  private victoryShown(): void {
    timer.clear(this, this.victoryShown);
    this.rewardShow = true;
    this.showReward();
    this.showStar();
    timer.once(CLOSE_HINT_DELAY_MS, this, this.showClose);
  }

  private showMvp(): void {
    const { btData: battle, view } = this;
    const heroes = (isAtt: boolean) => [...battle.getUnitsByType(isAtt, BattleConfig.UNIT_TYPE_HERO)];
    const [, , id] = BattleViewLogic.battleDataStatistics(
      heroes(!BattleViewConfig.REVERSE),
      heroes(BattleViewConfig.REVERSE),
    );
    this.mc_mvp?.destroy();
    this.mc_mvp = null;
    if (!id) return;
    const place = view.getChild('lod_herospine');
    this.mc_mvp = new Skeleton();
    this.mc_mvp.position.set(place.x, place.y);
    this.mc_mvp.scale.set(0.72);
    view.node.addChildAt(this.mc_mvp, 0);
    this.mc_mvp.load(ResConfig.getHeroSpineAni(id));
  }

  private showStar(): void {
    const { btData: battle, view } = this;
    const shown = battle.playType === PlayType.FIGHT && TYPES_WITH_STARS.includes(battle.type);
    view.setPage('c_star', shown);
    if (!shown || battle.star < 1) return;
    const stars = view.getChild('com_star');
    stars.setPage('c_star', battle.star);
    stars.findTransition(`ani_star${battle.star}`)?.play();
  }

  // New record of damage by connect skills (reactions to a buff on an enemy)

  private showAssist(): void {
    const { btData: battle, view } = this;
    const isOwnFight = battle.playType === PlayType.FIGHT && battle.atkBaseNow.playerUid === String(CharData.playerUid);
    const isNew = isOwnFight && battle.fallskillhurt > CampaginLogic.maxAssist;
    view.setPage('c_involved', isNew);
    this.assistPlay = isNew;
    if (!isNew) return;
    CampaginLogic.maxAssist = battle.fallskillhurt;
    this.assistNow = 0;
    this.assistAdd = Math.ceil(battle.fallskillhurt / FRAMES_TO_COUNT_UP);
    view.getChild('text_desc').text = '0';
    view.getChild('img_new').visible = false;
    timer.frameLoop(1, this, this.countAssist);
  }

  private countAssist(): void {
    this.assistNow += this.assistAdd;
    if (this.assistNow >= this.btData.fallskillhurt) this.assistCounted();
    else this.view.getChild('text_desc').text = ComFunConfig.frameValue2(this.assistNow);
  }

  private assistCounted(): void {
    if (!this.assistPlay) return;
    this.assistPlay = false;
    timer.clear(this, this.countAssist);
    this.view.getChild('text_desc').text = ComFunConfig.frameValue2(this.btData.fallskillhurt);
    this.view.getChild('img_new').visible = true;
    this.view.getTransition('ani_new').play();
  }

  // Rewards

  private showReward(): void {
    const { view, reply } = this;
    if (!this.m_arrDrop.length || !reply) {
      this.rewardShowing = false;
      return;
    }
    this.markFirstStars(reply);
    view.getChild('n76').visible = true;
    const legionExp = this.amountOf(LEGION_EXP_ITEM, ComSlot.ITEM);
    // `m_nDaySurplusExp` already has the value after this battle: the server sends it before the reward.
    const expLeftToday = ManageBasis.classes.LegionData.inst.m_nDaySurplusExp;
    if (legionExp > 0 && expLeftToday <= 0) view.setPage('Legion_boss', 1);
    view.getChild('lst_drop').numItems = this.m_arrDrop.length;
    if (this.rewardShowing)
      timer.once(this.m_arrDrop.length * MS_BETWEEN_DROPS + DROP_ANIMATION_MS, this, this.dropsShown);
    if (this.amountOf(GameDataConfig.RESOURCE_ID_EXP)) this.showExp(reply);
  }

  private amountOf(id: number, type?: number): number {
    return this.m_arrDrop
      .filter((drop) => Number(drop.itemID) === id && (type === undefined || Number(drop.itemType) === type))
      .reduce((sum, drop) => sum + drop.itemNum, 0);
  }

  /** Marks the rewards for the first victory with three stars, and moves them to the front. */
  private markFirstStars(reply: RewardsReply): void {
    if (reply.type !== BattleType.COMBAT_TYPE_FB_YXSL || reply.star !== 3) return;
    const row = TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, reply.instId);
    for (const wanted of BagData.ItemTemplateDataToArray(row?.firstStarReward)) {
      const drop = this.m_arrDrop.find(
        (one) => !one.first3Star && one.itemID === wanted.itemID && one.itemNum === wanted.itemNum,
      );
      if (drop) drop.first3Star = true;
    }
    this.m_arrDrop = [
      ...this.m_arrDrop.filter((drop) => drop.first3Star),
      ...this.m_arrDrop.filter((drop) => !drop.first3Star),
    ];
  }

  private drawDrop(index: number, row: DropRow): void {
    const drop = this.m_arrDrop[index];
    if (!drop) return;
    const template = TemplateReader.getTemplateById(TemplateReader.getTemplateByRewardType(drop.itemType), drop.itemID);
    const icon = row.getChild('com_icon');
    const slot = ComSlot.setComSlot(icon, `${drop.itemType}:${drop.itemID}:${drop.itemNum}`, true);
    slot.showAddExp(
      Number(drop.itemID) === GameDataConfig.RESOURCE_ID_EXP,
      Number(drop.itemID) === GameDataConfig.RESOURCE_ID_EXP ? drop.itemNum : 0,
    );
    if (drop.first3Star) slot.setAngleMark(FIRST_STARS_MARK);
    const name = row.getChild('text_name');
    name.text = String(template?.name ?? '');
    name.color = ComFunConfig.getColorOfQuality(Number(template?.quality) || 1);
    Tween.clearAll(icon);
    icon.setScale(1, 1);
    row.visible = !this.rewardShowing;
    if (!this.rewardShowing) return;
    timer.once(MS_BETWEEN_DROPS * index, this, this.popDrop, [row], false);
  }

  private popDrop(row: DropRow): void {
    const icon = row.getChild('com_icon');
    row.visible = true;
    icon.setScale(0.8, 0.8);
    Tween.to(
      icon,
      { scaleX: 1.05, scaleY: 1.05 },
      DROP_ANIMATION_MS,
      undefined,
      Callback.of(icon, icon.setScale, [1, 1]),
    );
  }

  private dropsShown(): void {
    this.rewardShowing = false;
  }

  private showAllDrops(): void {
    if (!this.rewardShowing || !this.rewardShow) return;
    timer.clear(this, this.popDrop);
    timer.clear(this, this.dropsShown);
    this.rewardShowing = false;
    this.view.getChild('lst_drop').numItems = this.m_arrDrop.length;
  }

  private showExp(reply: RewardsReply): void {
    const { lv, exp } = CharData;
    const { view } = this;
    const bar = view.getChild('bar_exp');
    const needed = (level: number) => Number(TemplateReader.getTemplateById(TemplateReader.USERLV, level)?.exp) || 0;
    view.getChild('gp_exp').visible = true;
    view.getChild('text_lv').text = `lv.${lv}`;
    const next = needed(lv + 1);
    if (!next) {
      bar.value = 100;
      return;
    }
    const hasNewLevel = reply.level > lv;
    const after = hasNewLevel ? needed(reply.level + 1) : next;
    const target = after ? Math.floor((reply.exp / after) * 100) : 100;
    const showNewLevel = () => {
      view.getChild('text_lv').text = `lv.${reply.level}`;
      bar.value = 0;
    };
    if (!this.rewardShowing) {
      if (hasNewLevel) showNewLevel();
      bar.value = target;
      return;
    }
    bar.value = Math.floor((exp / next) * 100);
    Tween.clearAll(bar);
    if (!hasNewLevel) Tween.to(bar, { value: target }, EXP_BAR_MS);
    else {
      Tween.to(
        bar,
        { value: 100 },
        EXP_BAR_MS,
        undefined,
        Callback.of(this, () => {
          showNewLevel();
          Tween.to(bar, { value: target }, EXP_BAR_MS);
        }),
      );
    }
  }

  /** The first tap finishes all running animations; the next one closes the window. */
  private finishOrClose(): void {
    if (this.view.getChild('text_continue').visible && !this.rewardShowing && !this.assistPlay) {
      this.closeInterface();
      return;
    }
    this.showAllDrops();
    this.assistCounted();
  }

  // Next battle

  private showClose(): void {
    const { btData: battle, view } = this;
    if (battle.playType === PlayType.FIGHT) this.judgeNextBattle();
    if (!battle.nextJudge) {
      view.setPage('c_state', 0);
      view.getChild('text_continue').visible = true;
      this.setMaskClick(true);
      return;
    }
    view.getChild('text_continue').visible = false;
    view.setPage('c_state', battle.type === BattleType.COMBAT_TYPE_FB_WJSL ? 2 : 1);
    view.getChild('gp_next').visible = true;
    view.getChild('n101').selected = true;
    const food = this.foodOfNext;
    const price = view.getChild('com_food');
    price.visible = food > 0;
    price.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
    price.title = ComFunConfig.frameValue(food);
    const city = ManageBasis.classes.WorldMapData.getCityIdByInstanceID(battle.instId);
    view.getChild('btn_next').setPage('c_ani', battle.type === BattleType.COMBAT_TYPE_ZX && city <= 10);
    this.startCountDown();
  }

  private get foodOfNext(): number {
    const { type, atkBaseNow } = this.btData;
    return HeroData.getCombatNeedFood(atkBaseNow.heroNum, type, this.reply?.level);
  }

  judgeNextBattle(): void {
    const { btData: battle, reply } = this;
    const { lv, armyFood } = CharData;
    battle.nextJudge = false;
    if (!battle.next || !reply || lv !== reply.level || SysGameConfig.GUIDE_ONGOING) return;
    if (lv < FunctionManage.inst.getOpenLV(FunctionManageIdx.BATTLE_NEXT)) return;
    if (!nextBattleOf(battle.type)?.possible(battle)) return;
    battle.nextJudge = armyFood >= this.foodOfNext;
  }

  private startCountDown(): void {
    const { PanelManage } = ManageBasis;
    this.stopCountDown();
    if (!this.btData.nextJudge || this.btData.next !== 2) return;
    if (!stage.shown || PANELS_THAT_PAUSE.some((id) => PanelManage.IsPanelShow(id))) return;
    this.timeDoContinueNow = this.timeDoContinue;
    timer.once(this.timeDisContinueText * 1000, this, this.beginCountDown);
  }

  private beginCountDown(): void {
    this.countDown();
    timer.loop(1000, this, this.countDown);
  }

  private countDown(): void {
    if (this.timeDoContinueNow <= 0) {
      this.nextBattle();
      return;
    }
    const text = this.view.getChild('text_djs');
    text.visible = true;
    text.text = TemplateReader.getLanguageById2(COUNT_TEXT, this.timeDoContinueNow);
    this.timeDoContinueNow--;
  }

  private stopCountDown(): void {
    timer.clear(this, this.beginCountDown);
    timer.clear(this, this.countDown);
    this.view.getChild('text_djs').visible = false;
  }

  private panelShown(panel: { panelID: number }): void {
    if (PANELS_THAT_PAUSE.includes(panel.panelID)) this.stopCountDown();
  }

  private panelHidden(panel: { panelID: number }): void {
    if (PANELS_THAT_PAUSE.includes(panel.panelID)) this.startCountDown();
  }

  private nextBattle(): void {
    this.stopCountDown();
    nextBattleOf(this.btData.type)?.start(this.btData, this.view.getChild('n101').selected);
  }

  private openStatistics(event: PointerInfo): void {
    event.stop();
    this.stopCountDown();
    openPanel(PanelManageIdx.BATTLE_DATA_STATS, { data: this.btData });
  }

  override closeInterface(): void {
    if (this.IsCloseIn) return;
    this.stopCountDown();
    if (this.rewardShowing) {
      this.showAllDrops();
      return;
    }
    this.view.getChild('lst_drop').numItems = 0;
    super.closeInterface();
    BattleViewLogic.closeBattle(this.btData);
  }

  override onHide(): void {
    super.onHide();
    const { view } = this;
    view.setPage('c_state', 0);
    view.setPage('Legion_boss', 0);
    view.getChild('gp_exp').visible = view.getChild('n76').visible = false;
    this.m_arrDrop = [];
    view.getChild('lst_drop').numItems = 0;
    this.mc_win?.stop();
    if (this.mc_win) this.mc_win.visible = false;
    this.mc_mvp?.destroy();
    this.mc_mvp = null;
    view.getChild('com_star').setPage('c_star', 0);
    GameEventManager.event(GameEventType.COMMON_BATTLE_WIN_PANEL_CLOSE);
  }
}

const config = (id: number, otherwise: string): string =>
  TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, id)?.data ?? otherwise;
