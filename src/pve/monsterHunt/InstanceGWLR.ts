import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { RechargeTab } from '../../core/RechargeTab';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { VipData } from '../../shop/VipData';
import { ItemEffectTweenData } from '../../ui/framework/ItemEffectTweenData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { TweenEffect } from '../../ui/framework/TweenEffect';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { refreshQuestion } from '../../ui/widgets/refreshQuestion';
import { showEnemy } from '../figures';
import { callLegion } from './huntCalls';
import { HUNTED, MASTER, SUMMONED, WAITING } from './hunterRules';
import { InstanceGWLRLogic, type Monster, OF_HUNTED } from './InstanceGWLRLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const HELP_TEXT = 9900135;
const SUMMON_TEXT = 104002;
const SUMMONS_LEFT_TEXT = 105432;
const REWARD_RATE_TEXT = 105524;
const RESERVED_TEXT = 907030;
const OPEN_TO_ALL_TEXT = 907031;
const MASTER_AT_TEXT = 907032;
const MASTER_LEAVES_TEXT = 907033;
const CALL_MASTER_TEXT = 907009;
const STILL_HERE_TEXT = 907029;
const NO_SUMMON_TEXT = 901046;
const MORE_BY_VIP_TEXT = 901047;
/** Indexes of the three monsters, without the master. */
const SLOTS = [0, 1, 2];
const BEST_QUALITY = 6;
const UPDATE_MS = 600;
const LAST_LEVEL = 10;
const HUNTED_ALPHA = 0.45;

/** Display state (controller page) of a monster's panel, by the monster's status. */
const CARD_PAGES: Record<number, number> = { [WAITING]: 0, [HUNTED]: 1, [SUMMONED]: 3 };
/** What the area of the master (the boss of a stage) shows. */
enum MasterState {
  /** The player must first reach the last level of the stage. */
  LATER,
  NO_SUMMONS,
  DUE,
  SUMMONED,
  /** The last stage has no master. */
  LAST_STAGE,
}
enum BadgeState {
  LOCKED,
  CURRENT,
  PASSED,
}

/** Index of the hunter's experience among a monster's rewards. */
const EXPERIENCE_INDEX = 2;

/**
 * Main window of the monster hunt: three monsters, the master (boss) of the stage, and the hunter's badges. A tap
 * selects a monster, and the button below summons it to the field map. `refreshMonster` redraws the window after each
 * change. `timeUpData` requests new monsters for those that were hunted; `refreshMonsterAni` shows how they replace the
 * old ones.
 */
export class InstanceGWLR extends QF_Dialog<'FuBen/ChapterMonster'> {
  /** Index of the selected monster. */
  private selectIndex = 1;

  constructor() {
    super('FuBen/ChapterMonster');
    const { view } = this;
    const monsters = view.getChild('lst_monster');
    monsters.setRenderer(this, this.ShowMonster);
    monsters.on('clickitem', this, () => this.onClickMonster(monsters.selectedIndex));
    view.getChild('lst_badge').setRenderer(this, this.ShowBadge);
    view.getChild('btn_mid').onClick(this, this.onClickMid);
    view.getChild('btn_refresh').onClick(this, this.onClickRefresh);
    view.getChild('btn_upgrade').onClick(this, this.onClickUpgrade);
    view.getChild('btn_help1').onClick(this, this.onClickHelp1);
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_FB_GWLR }));
    view
      .getChild('btn_reward')
      .onClick(this, () => openPanel(PanelManageIdx.INSTANCE_DFREWARDS, this.hunt.rewardRecord));
    view.getChild('com_cost').getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  }

  /** Opens with the badge of the hunter's stage in view. The monsters are on the field map, which must be open. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const isFieldMapOpen = CharData.RMapStatus;
    if (!isFieldMapOpen) {
      prompt(Text.MAP_CLOSED);
      return false;
    }
    super.onDisplay(record);
    if (!this.hunt.hasData) this.hunt.monsterHunterReq();
    this.refreshMonster();
    this.view.getChild('lst_badge').scrollToView(this.stage - 1);

    GameEventManager.on(GameEventType.REFRESH_MONSTER, this, this.refreshMonster);
    GameEventManager.on(GameEventType.REFRESH_MONSTER_BTNREFRESH, this, this.refreshMonsterAni);
    GameEventManager.onMsg(
      Proto.API.ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq,
      this,
      this.refreshMonster,
      [],
    );
    timer.loop(UPDATE_MS, this, this.timeUpData);
    this.timeUpData();
    return true;
  }

  protected override belongingsChanged(): void {
    this.refreshMonster();
  }

  private monsterAt(slot: number): Monster | undefined {
    return this.hunt.monsterHunter[slot];
  }

  /** Whether a monster other than the master meets a condition. */
  private hasMonster(meets: (monster: Monster) => boolean): boolean {
    return SLOTS.some((slot) => {
      const monster = this.monsterAt(slot);
      return !!monster && meets(monster);
    });
  }

  private cardAt(slot: number): UiOf<'FuBen/hunt_card'> | null {
    return this.view.getChild('lst_monster').rowAt(slot) as UiOf<'FuBen/hunt_card'> | null;
  }

  /** The hunter's stage, from 1. */
  private get stage(): number {
    const [stage] = this.hunt.getStageAndLevel();
    return stage;
  }

  /** Redraws the whole window after a change of the monsters or of the hunter. */
  private refreshMonster(): void {
    const { view, hunt } = this;
    view.getChild('lst_monster').numItems = SLOTS.length;
    const badges = view.getChild('lst_badge');
    badges.numItems = hunt.stages;
    badges.selectedIndex = this.stage - 1;
    view.getChild('text_times').text = TemplateReader.getLanguageById2(
      SUMMONS_LEFT_TEXT,
      hunt.getSummonNum(),
      hunt.getSummonNumMAX(),
    );
    this.showRefresh();

    const { starTotalNum: stars, isHadGift: isRewardClaimed } = hunt.rewardRecord;
    view.getChild('btn_reward').showRedPoint(stars > 0 && !isRewardClaimed);
    // The selection stays, but the button for the selected monster may have to change.
    this.onClickMonster(this.selectIndex);
    this.showMaster();
  }

  /** Draws the button that replaces the monsters, with its price or the free refreshes left today. */
  private showRefresh(): void {
    const { view, hunt } = this;
    const price = hunt.getRefreshCost();
    const freePerDay = hunt.getFreeRefreshNumer();
    const usedToday = hunt.playerHunter?.refreshHunterNum ?? 0;
    view.setPage('c_button', !price);
    view.getChild('com_cost').title = String(price);
    view.getChild('text_free').text = TemplateReader.getLanguageById2(
      Text.COUNT_OF_MOST,
      Math.max(0, freePerDay - usedToday),
      freePerDay,
    );
    // Summoned monsters stay.
    view.getChild('btn_refresh').enabled = this.hasMonster(({ status }) => status !== SUMMONED);
  }

  // Monsters

  /** Draws a monster: its figure, its power compared with the player's, its health and its rewards. */
  private ShowMonster(slot: number, card: UiOf<'FuBen/hunt_card'>): void {
    const monster = this.monsterAt(slot);
    card.name = `monster_${slot}`;
    card.visible = !!monster;
    if (!monster) return;
    const isHunted = monster.status === HUNTED;
    card.setPage('c_status', CARD_PAGES[monster.status] ?? 0);
    card.setPage('c_quality', monster.monsterPotential - 1);
    const body = card.getChild('com_hero').getChild('lod_hero');
    showEnemy(body, monster.leader, !isHunted);
    body.alpha = isHunted ? HUNTED_ALPHA : 1;
    card.getChild('text_monstername').text = monster.name;
    card.getChild('text_limit').text =
      TemplateReader.getTemplateById(TemplateReader.FBHUNTER, this.hunt.level)?.bantxt ?? '';
    // The server sends the health in hundredths of a per cent.
    card.getChild('bar_hp').max = 100;
    card.getChild('bar_hp').value = Number(monster.wildMonsterHPRate) / 100;
    showPower(card, num(monster.power));
    showMonsterRewards(card, monster);
  }

  /**
   * Selects a monster. The button below summons it to the field map, or leads there if it is summoned. A hunted monster
   * has no action.
   */
  private onClickMonster(slot: number): void {
    const { view } = this;
    const status = this.monsterAt(slot)?.status ?? WAITING;
    this.selectIndex = slot;
    view.getChild('lst_monster').selectedIndex = slot;
    const button = view.getChild('btn_mid');
    button.enabled = status !== HUNTED;
    button.title = TemplateReader.getLanguageById(status === WAITING ? SUMMON_TEXT : Text.HUNT);
    const canCallLegion = status === SUMMONED;
    view.setPage('c_show', canCallLegion);
  }

  private onClickMid(): void {
    const monster = this.monsterAt(this.selectIndex);
    if (monster?.status === SUMMONED) InstanceGWLRLogic.goTo(monster);
    else if (monster) this.beginUpgrade(monster.index);
  }

  /** Summons a monster, or the master whom the hunter must beat for the next stage. */
  private beginUpgrade(slot: number): void {
    if (this.hunt.getSummonNum() > 0) InstanceGWLRLogic.summonMonsterReq(slot);
    else if (!SysGameConfig.NOSHOWPAYFLAG) this.showNoSummonsLeft();
  }

  /** Says that no summon is left today. If a higher VIP level allows more, leads there. */
  private showNoSummonsLeft(): void {
    const vipSummons = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.getcallNum ?? 0;
    const hasMoreAtHigherVip = VipData.getNextVipLv('getcallNum', vipSummons) > 0;
    if (!hasMoreAtHigherVip) {
      const content = TemplateReader.getLanguageById(NO_SUMMON_TEXT);
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.NOTICE, content });
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(MORE_BY_VIP_TEXT),
      rightBtn: TemplateReader.getLanguageById(Text.LOOK_AT_VIP),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
    });
  }

  /** Replaces the monsters. Asks first if one of them is summoned, or is of the best quality and still to be hunted. */
  private onClickRefresh(): void {
    const price = this.hunt.getRefreshCost();
    const replaceMonsters = () => InstanceGWLRLogic.refreshMonsterHunterReq();
    if (CharData.isShortOfGold(price)) return;
    const isValuable = ({ status, monsterPotential: quality }: Monster) =>
      status === SUMMONED || (status === WAITING && quality === BEST_QUALITY);
    if (this.hasMonster(isValuable))
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.GWLR_REFRESH,
        price,
        // The question closes if the price changes.
        about: () => this.hunt.getRefreshCost(),
        content: refreshQuestion(STILL_HERE_TEXT, price),
        okHandler: Callback.of(null, replaceMonsters),
      });
    else replaceMonsters();
  }

  /** Posts the selected monster in the legion chat, so that the legion can help to hunt it. */
  private onClickHelp1(): void {
    const monster = this.monsterAt(this.selectIndex);
    if (monster) callLegion(monster, `${monster.name} Lv. ${monster.npcLv}`);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  // The master (boss) of the stage

  /** Shows whether the player can summon the master of his stage, or has already done so. */
  private showMaster(): void {
    const state = this.masterState();
    this.view.setPage('status', state);
    const button = this.view.getChild('btn_upgrade');
    const canFight = state === MasterState.DUE || state === MasterState.SUMMONED;
    button.enabled = canFight || state === MasterState.NO_SUMMONS;
    button.setPage('c_due', canFight);
    // Once the master is summoned, `timeUpData` shows when he leaves.
    if (state !== MasterState.SUMMONED) button.getChild('text_open').text = this.masterText(state);
  }

  private masterState(): MasterState {
    const { hunt } = this;
    if (this.stage >= hunt.stages) return MasterState.LAST_STAGE;
    const isDue = hunt.isNeedUpgrade();
    if (!isDue) return MasterState.LATER;
    if (this.monsterAt(MASTER)?.status === SUMMONED) return MasterState.SUMMONED;
    return hunt.getSummonNum() ? MasterState.DUE : MasterState.NO_SUMMONS;
  }

  private masterText(state: MasterState): string {
    if (state === MasterState.LAST_STAGE) return '';
    if (state !== MasterState.LATER) return TemplateReader.getLanguageById(SUMMON_TEXT);
    const lastLevel = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, 100 * this.stage + LAST_LEVEL);
    return TemplateReader.getLanguageById2(MASTER_AT_TEXT, lastLevel?.name);
  }

  /** Opens the window of the summoned master, or offers to summon him. */
  private onClickUpgrade(): void {
    const isSummoned = this.monsterAt(MASTER)?.status === SUMMONED;
    if (isSummoned) {
      openPanel(PanelManageIdx.INSTANCE_GWLR_EXAM);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(CALL_MASTER_TEXT),
      okHandler: Callback.of(this, this.beginUpgrade, [MASTER]),
    });
  }

  // Badges

  /**
   * Draws the badge of a stage with the attribute that it raises. A passed stage shows its last level, a locked one its
   * first.
   */
  private ShowBadge(index: number, item: UiOf<'FuBen/hunt_badge'>): void {
    const badgeStage = index + 1;
    const state = this.badgeState(badgeStage);
    // The level that the badge shows, such as 203 for level 3 of stage 2.
    const levelInStage = state === BadgeState.PASSED ? LAST_LEVEL : 1;
    const level = state === BadgeState.CURRENT ? this.hunt.level : 100 * badgeStage + levelInStage;
    const levelRow = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, level);
    const { name = '', prop_show: attribute = '' } = levelRow ?? {};
    item.setPage('c_row', index % 2);
    item.setPage('c_rank', index);
    item.setPage('c_active', state);
    item.getChild('title').text = state === BadgeState.LOCKED ? withoutLevel(name) : name;
    showAttribute(item, attribute);

    if (state !== BadgeState.CURRENT) return;
    const nextLevel = level + 1;
    const neededExperience = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, nextLevel)?.exp ?? 0;
    const experience = this.hunt.playerHunter?.hunterExp ?? 0;
    item.getChild('bar_exp').max = neededExperience;
    item.getChild('bar_exp').value = experience;
    item.getChild('text_exp').text = `${experience}/${neededExperience}`;
  }

  private badgeState(badgeStage: number): BadgeState {
    const [hunterStage, hunterLevel] = this.hunt.getStageAndLevel();
    if (badgeStage > hunterStage) return BadgeState.LOCKED;
    const isPassed = badgeStage < hunterStage || hunterLevel === LAST_LEVEL;
    return isPassed ? BadgeState.PASSED : BadgeState.CURRENT;
  }

  // Countdowns, and replacement of hunted monsters

  /** Called several times a second: updates the countdowns, and requests new monsters for those that were hunted. */
  private timeUpData(): void {
    for (const slot of SLOTS) this.showReservedTime(slot);
    this.showMasterTime();
    const isReplacing = !!this.hunt.RefresMonsterHunter;
    const isSceneChanging = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
    if (this.hasMonster(({ status }) => status === HUNTED) && !isReplacing && !isSceneChanging)
      InstanceGWLRLogic.refreshMonsterHunterReq(OF_HUNTED);
  }

  /** A summoned master leaves if he is not beaten in time. */
  private showMasterTime(): void {
    const master = this.monsterAt(MASTER);
    if (master?.status !== SUMMONED) return;
    const secondsLeft = master.summonMonsterTime + numberSetting(Setting.HUNT_LASTS) - CharData.time;
    this.view.getChild('btn_upgrade').getChild('text_open').text = TemplateReader.getLanguageById2(
      MASTER_LEAVES_TEXT,
      ComFunConfig.frameTime(Math.max(0, secondsLeft)),
    );
  }

  /** At first, only the player and his legion may hunt a summoned monster. Shows how long, or that all may hunt it. */
  private showReservedTime(slot: number): void {
    const monster = this.monsterAt(slot);
    const card = this.cardAt(slot);
    if (!card || monster?.status !== SUMMONED) return;
    const secondsLeft = monster.summonMonsterTime + numberSetting(Setting.HUNT_RESERVED) - CharData.time;
    card.getChild('text_time').text =
      secondsLeft > 0
        ? TemplateReader.getLanguageById2(RESERVED_TEXT, ComFunConfig.frameTime(secondsLeft))
        : TemplateReader.getLanguageById(OPEN_TO_ALL_TEXT);
  }

  /** Replaces the panels of changed monsters: the old ones turn away together, then the new ones appear. */
  private refreshMonsterAni(): void {
    const changedCards = SLOTS.flatMap((slot) => {
      const card = this.cardAt(slot);
      if (!card || !this.isReplaced(slot)) return [];
      this.flyExperience(slot, card);
      return card;
    });
    const showNewMonsters = () => {
      // Takes over the new monsters. The event that this sends redraws the window.
      this.hunt.refreshMonsterHunterUpData();
      for (const card of changedCards) card.getTransition('ani_in').play();
    };
    if (!changedCards.length) showNewMonsters();
    changedCards.forEach((card, i) => {
      // All animations end together, so only the first one reports its end.
      const onEnd = i === 0 ? Callback.of(null, showNewMonsters) : undefined;
      card.getTransition('ani_out').play(onEnd);
    });
  }

  private isReplaced(slot: number): boolean {
    const oldMonster = this.monsterAt(slot);
    const newMonster = this.hunt.RefresMonsterHunter?.find(({ index }) => index === slot);
    return !!oldMonster && (oldMonster.name !== newMonster?.name || oldMonster.status !== newMonster.status);
  }

  /** If a monster was hunted, the experience for it flies from its panel to the hunter's badge. */
  private flyExperience(slot: number, card: UiOf<'FuBen/hunt_card'>): void {
    const monster = this.monsterAt(slot);
    const experience = splitList(monster?.dropItem)[EXPERIENCE_INDEX];
    const badge = this.view.getChild('lst_badge').rowAt(this.stage - 1) as UiOf<'FuBen/hunt_badge'> | null;
    // On the last level of a stage, the hunter gains no experience until he has beaten the master.
    const isMasterDue = this.hunt.isNeedUpgrade();
    const gainsExperience = monster?.status === HUNTED && !isMasterDue;
    if (!gainsExperience || !experience || !badge) return;
    TweenEffect.inst.createGetItemEffect(
      Object.assign(new ItemEffectTweenData(), {
        dropCom: card,
        targetCom: badge,
        data: experience,
        handler: Callback.of(null, () => this.parent && badge.getTransition('t0').play()),
      }),
    );
  }

  override onHide(): void {
    super.onHide();
    this.hunt.refreshMonsterHunterUpData();
  }

  private get hunt() {
    return InstanceGWLRLogic.inst;
  }
}

/** Shows the rewards for a monster, and how much its quality raises them. */
function showMonsterRewards(card: UiOf<'FuBen/hunt_card'>, { monsterPotential: quality, dropItem }: Monster): void {
  const rewards = splitList(dropItem);
  // The setting is "quality:per 10000,…".
  const ratesByQuality = splitList(TemplateReader.getGameConfig(Setting.HUNT_RATES));
  const rate = Number(ratesByQuality[quality - 1]?.split(':')[1]) / 10000;
  card.getChild('text_num').text = TemplateReader.getLanguageById2(REWARD_RATE_TEXT, rate.toFixed(1));
  const list = card.getChild('lst_reward');
  list.itemRenderer = (i: number, cell: UiOf<'FuBen/hunt_card.lst_reward_item'>) =>
    void ComSlot.setComSlot(cell.getChild('com_slot'), rewards[i]).setOnClickWithRow();
  list.numItems = rewards.length;
}

function showPower(card: UiOf<'FuBen/hunt_card'>, power: number): void {
  const isStronger = power > CharData.getTotalPower();
  const label = card.getChild('text_needPower');
  label.text = TemplateReader.getLanguageById2(Text.POWER_OF_ENEMY, ComFunConfig.frameValue2(power));
  label.color = isStronger ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_Yellow;
}

/** The name of a badge, such as "Tracker", from that of one of its levels, such as "Tracker Lv. 3". */
const withoutLevel = (name: string): string => name.split('Lv')[0].trim();

/** Shows the attribute that a badge raises, such as "atk_60_0", with its picture. */
function showAttribute(badge: UiOf<'FuBen/hunt_badge'>, attribute: string): void {
  const nameAndValue = ComFunConfig.StringToPropStr(attribute).slice(0, 2);
  const label = badge.getChild('com_prop');
  label.title = nameAndValue.join(' ');
  label.icon = ResConfig.getPropIcon(attribute.split('_')[0]);
}
