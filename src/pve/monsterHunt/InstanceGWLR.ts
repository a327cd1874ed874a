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
const MONSTERS = 3;
const BEST_QUALITY = 6;
const UPDATE_MS = 600;
const LAST_LEVEL = 10;

/** Display state (controller page) of a monster's panel, by the monster's status. */
const CARD_PAGES: Record<number, number> = { [WAITING]: 0, [HUNTED]: 1, [SUMMONED]: 3 };
// Display states (controller pages) of the area that shows the master, the boss of a stage
const MASTER_LATER = 0;
const NO_SUMMONS = 1;
const MASTER_DUE = 2;
const MASTER_SUMMONED = 3;
const LAST_STAGE = 4;
// Display states (controller pages) of a badge
const LOCKED = 0;
const CURRENT = 1;
const PASSED = 2;
/** Index of the hunter's experience among a monster's rewards. */
const EXPERIENCE_INDEX = 2;

/** Main window of the monster hunt: three monsters, the master (boss) of the stage, and the hunter's badges. */
export class InstanceGWLR extends QF_Dialog<'FuBen/ChapterMonster'> {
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

  private get hunt() {
    return InstanceGWLRLogic.inst;
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!CharData.RMapStatus) {
      prompt(Text.MAP_CLOSED);
      return false;
    }
    super.onDisplay(record);
    if (!this.hunt.hasData) this.hunt.monsterHunterReq();
    this.refreshMonster();
    this.view.getChild('lst_badge').scrollToView(this.hunt.getStageAndLevel()[0] - 1);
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

  override onHide(): void {
    super.onHide();
    this.hunt.refreshMonsterHunterUpData();
  }

  protected override belongingsChanged(): void {
    this.refreshMonster();
  }

  private monsterAt(slot: number): Monster | undefined {
    return this.hunt.monsterHunter[slot];
  }

  private refreshMonster(): void {
    const { view, hunt } = this;
    const cost = hunt.getRefreshCost();
    const free = hunt.getFreeRefreshNumer();
    view.getChild('lst_monster').numItems = MONSTERS;
    view.getChild('lst_badge').numItems = hunt.stages;
    view.getChild('lst_badge').selectedIndex = hunt.getStageAndLevel()[0] - 1;
    view.getChild('text_times').text = TemplateReader.getLanguageById2(
      SUMMONS_LEFT_TEXT,
      hunt.getSummonNum(),
      hunt.getSummonNumMAX(),
    );
    view.setPage('c_button', cost ? 0 : 1);
    view.getChild('com_cost').title = String(cost);
    view.getChild('text_free').text = TemplateReader.getLanguageById2(
      Text.COUNT_OF_MOST,
      Math.max(0, free - (hunt.playerHunter?.refreshHunterNum ?? 0)),
      free,
    );
    view.getChild('btn_refresh').enabled = [0, 1, 2].some((slot) => {
      const monster = this.monsterAt(slot);
      return !!monster && monster.status !== SUMMONED;
    });
    const { starTotalNum, isHadGift } = hunt.rewardRecord;
    view.getChild('btn_reward').showRedPoint(starTotalNum > 0 && !isHadGift);
    this.onClickMonster(this.selectIndex);
    this.showMaster();
  }

  // Monsters

  private ShowMonster(slot: number, card: UiOf<'FuBen/hunt_card'>): void {
    const monster = this.monsterAt(slot);
    card.name = `monster_${slot}`;
    card.visible = !!monster;
    if (!monster) return;
    const power = num(monster.power);
    const rates = splitList(TemplateReader.getGameConfig(Setting.HUNT_RATES));
    const rate = Number(rates[monster.monsterPotential - 1]?.split(':')[1]) / 10000;
    const rewards = splitList(monster.dropItem);
    card.setPage('c_status', CARD_PAGES[monster.status] ?? 0);
    card.setPage('c_quality', monster.monsterPotential - 1);
    const body = card.getChild('com_hero').getChild('lod_hero');
    showEnemy(body, monster.leader, monster.status !== HUNTED);
    body.alpha = monster.status === HUNTED ? 0.45 : 1;
    card.getChild('text_monstername').text = monster.name;
    card.getChild('text_limit').text =
      TemplateReader.getTemplateById(TemplateReader.FBHUNTER, this.hunt.level)?.bantxt ?? '';
    const needed = card.getChild('text_needPower');
    needed.text = TemplateReader.getLanguageById2(Text.POWER_OF_ENEMY, ComFunConfig.frameValue2(power));
    needed.color =
      power > CharData.getTotalPower() ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_Yellow;
    card.getChild('text_num').text = TemplateReader.getLanguageById2(REWARD_RATE_TEXT, rate.toFixed(1));
    card.getChild('bar_hp').max = 100;
    card.getChild('bar_hp').value = Number(monster.wildMonsterHPRate) / 100;
    const list = card.getChild('lst_reward');
    list.itemRenderer = (at: number, cell: UiOf<'FuBen/hunt_card.lst_reward_item'>) =>
      void ComSlot.setComSlot(cell.getChild('com_slot'), rewards[at]).setOnClickWithRow();
    list.numItems = rewards.length;
  }

  /** Selects a monster. One that has been hunted has no action. */
  private onClickMonster(slot: number): void {
    const { view } = this;
    const status = this.monsterAt(slot)?.status ?? WAITING;
    const isCalled = status === SUMMONED;
    this.selectIndex = slot;
    view.getChild('lst_monster').selectedIndex = slot;
    const button = view.getChild('btn_mid');
    button.enabled = status !== HUNTED;
    button.title = TemplateReader.getLanguageById(status === WAITING ? SUMMON_TEXT : Text.HUNT);
    view.setPage('c_show', isCalled);
  }

  private onClickMid(): void {
    const monster = this.monsterAt(this.selectIndex);
    if (monster?.status === SUMMONED) InstanceGWLRLogic.goTo(monster);
    else if (monster) this.beginUpgrade(monster.index);
  }

  private beginUpgrade(slot: number): void {
    if (this.hunt.getSummonNum() > 0) {
      InstanceGWLRLogic.summonMonsterReq(slot);
      return;
    }
    if (SysGameConfig.NOSHOWPAYFLAG) return;
    const vipSummons = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.getcallNum ?? 0;
    openPanel(
      PanelManageIdx.COMMON_MESSAGEBOX,
      VipData.getNextVipLv('getcallNum', vipSummons) > 0
        ? {
            state: MessageBoxKind.QUESTION,
            content: TemplateReader.getLanguageById(MORE_BY_VIP_TEXT),
            rightBtn: TemplateReader.getLanguageById(Text.LOOK_AT_VIP),
            okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
          }
        : { state: MessageBoxKind.NOTICE, content: TemplateReader.getLanguageById(NO_SUMMON_TEXT) },
    );
  }

  private onClickRefresh(): void {
    const cost = this.hunt.getRefreshCost();
    const isRare = (monster: Monster | undefined) =>
      monster?.status === SUMMONED || (monster?.status === WAITING && monster.monsterPotential === BEST_QUALITY);
    const refresh = () => InstanceGWLRLogic.refreshMonsterHunterReq();
    if (CharData.isShortOfGold(cost)) return;
    if ([0, 1, 2].some((slot) => isRare(this.monsterAt(slot))))
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.GWLR_REFRESH,
        price: cost,
        about: () => this.hunt.getRefreshCost(),
        content: refreshQuestion(STILL_HERE_TEXT, cost),
        okHandler: Callback.of(null, refresh),
      });
    else refresh();
  }

  private onClickHelp1(): void {
    const monster = this.monsterAt(this.selectIndex);
    if (monster) callLegion(monster, `${monster.name} Lv. ${monster.npcLv}`);
  }

  // The master (boss) of the stage

  private showMaster(): void {
    const { view, hunt } = this;
    const [stage] = hunt.getStageAndLevel();
    const isCalled = this.monsterAt(MASTER)?.status === SUMMONED;
    const page =
      stage >= hunt.stages
        ? LAST_STAGE
        : !hunt.isNeedUpgrade()
          ? MASTER_LATER
          : isCalled
            ? MASTER_SUMMONED
            : hunt.getSummonNum()
              ? MASTER_DUE
              : NO_SUMMONS;
    view.setPage('status', page);
    const button = view.getChild('btn_upgrade');
    button.enabled = page === MASTER_DUE || page === MASTER_SUMMONED || page === NO_SUMMONS;
    button.setPage('c_due', page === MASTER_DUE || page === MASTER_SUMMONED);
    const last = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, 100 * stage + LAST_LEVEL);
    if (page !== MASTER_SUMMONED)
      button.getChild('text_open').text =
        page === MASTER_LATER
          ? TemplateReader.getLanguageById2(MASTER_AT_TEXT, last?.name)
          : page === LAST_STAGE
            ? ''
            : TemplateReader.getLanguageById(SUMMON_TEXT);
  }

  private onClickUpgrade(): void {
    if (this.monsterAt(MASTER)?.status === SUMMONED) {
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

  private ShowBadge(index: number, item: UiOf<'FuBen/hunt_badge'>): void {
    const { hunt } = this;
    const [stage, level] = hunt.getStageAndLevel();
    const badgeStage = index + 1;
    const state =
      badgeStage < stage || (badgeStage === stage && level === LAST_LEVEL)
        ? PASSED
        : badgeStage === stage
          ? CURRENT
          : LOCKED;
    const id = 100 * badgeStage + (state === PASSED ? LAST_LEVEL : state === CURRENT ? level : 1);
    const row = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, id);
    item.setPage('c_row', index % 2);
    item.setPage('c_rank', index);
    item.setPage('c_active', state);
    item.getChild('title').text = state === LOCKED ? (row?.name.split('Lv')[0].trim() ?? '') : (row?.name ?? '');
    const prop = item.getChild('com_prop');
    prop.title = ComFunConfig.StringToPropStr(row?.prop_show ?? '')
      .slice(0, 2)
      .join(' ');
    prop.icon = ResConfig.getPropIcon((row?.prop_show ?? '').split('_')[0]);
    if (state !== CURRENT) return;
    const needed = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, id + 1)?.exp ?? 0;
    const exp = hunt.playerHunter?.hunterExp ?? 0;
    item.getChild('bar_exp').max = needed;
    item.getChild('bar_exp').value = exp;
    item.getChild('text_exp').text = `${exp}/${needed}`;
  }

  // Countdowns, and replacement of hunted monsters

  private timeUpData(): void {
    const { view } = this;
    const now = CharData.time;
    for (let slot = 0; slot < MONSTERS; slot++) {
      const monster = this.monsterAt(slot);
      const card = view.getChild('lst_monster').rowAt(slot) as UiOf<'FuBen/hunt_card'> | null;
      if (!card || monster?.status !== SUMMONED) continue;
      const secondsReserved = monster.summonMonsterTime + numberSetting(Setting.HUNT_RESERVED) - now;
      card.getChild('text_time').text =
        secondsReserved > 0
          ? TemplateReader.getLanguageById2(RESERVED_TEXT, ComFunConfig.frameTime(secondsReserved))
          : TemplateReader.getLanguageById(OPEN_TO_ALL_TEXT);
    }
    const master = this.monsterAt(MASTER);
    if (master?.status === SUMMONED)
      view.getChild('btn_upgrade').getChild('text_open').text = TemplateReader.getLanguageById2(
        MASTER_LEAVES_TEXT,
        ComFunConfig.frameTime(Math.max(0, master.summonMonsterTime + numberSetting(Setting.HUNT_LASTS) - now)),
      );
    const isHunted = [0, 1, 2].some((slot) => this.monsterAt(slot)?.status === HUNTED);
    if (
      isHunted &&
      !this.hunt.RefresMonsterHunter &&
      !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM)
    )
      InstanceGWLRLogic.refreshMonsterHunterReq(OF_HUNTED);
  }

  /** Replaces the panels of changed monsters: the old ones turn away, then the new ones appear. */
  private refreshMonsterAni(): void {
    const { view, hunt } = this;
    const coming = hunt.RefresMonsterHunter ?? [];
    const badge = view.getChild('lst_badge').rowAt(hunt.getStageAndLevel()[0] - 1) as UiOf<'FuBen/hunt_badge'> | null;
    const cards = [0, 1, 2].flatMap((slot) => {
      const before = this.monsterAt(slot);
      const after = coming.find(({ index }) => index === slot);
      const card = view.getChild('lst_monster').rowAt(slot) as UiOf<'FuBen/hunt_card'> | null;
      if (!card || !before || (before.name === after?.name && before.status === after.status)) return [];
      const gain = splitList(before.dropItem)[EXPERIENCE_INDEX];
      if (before.status === HUNTED && badge && gain && !hunt.isNeedUpgrade())
        TweenEffect.inst.createGetItemEffect(
          Object.assign(new ItemEffectTweenData(), {
            dropCom: card,
            targetCom: badge,
            data: gain,
            handler: Callback.of(null, () => this.parent && badge.getTransition('t0').play()),
          }),
        );
      return card;
    });
    const show = () => {
      hunt.refreshMonsterHunterUpData();
      for (const card of cards) card.getTransition('ani_in').play();
    };
    if (!cards.length) show();
    cards.forEach((card, i) => card.getTransition('ani_out').play(i ? undefined : Callback.of(null, show)));
  }
}
