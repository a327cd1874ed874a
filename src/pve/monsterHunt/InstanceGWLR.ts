import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { ItemEffectTweenData } from '../../ui/framework/ItemEffectTweenData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { TweenEffect } from '../../ui/framework/TweenEffect';
import { refreshQuestion } from '../../ui/widgets/refreshQuestion';
import { beginUpgrade } from './beginUpgrade';
import { callLegion } from './huntCalls';
import { ShowBadge } from './hunterBadge';
import { HUNTED, SUMMONED, WAITING } from './hunterRules';
import { HuntMaster } from './HuntMaster';
import { rewardRecord } from './huntReward';
import { InstanceGWLRLogic, type Monster, OF_HUNTED } from './InstanceGWLRLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { ShowMonster, type MonsterCard, showReservedTime } from './monsterCard';

const HELP_TEXT = 9900135;
const SUMMONS_LEFT_TEXT = 105432;
const STILL_HERE_TEXT = 907029;
/** Indexes of the three monsters, without the master. */
const SLOTS = [0, 1, 2];
const BEST_QUALITY = 6;
const UPDATE_MS = 600;
/** Index of the hunter's experience among a monster's rewards. */
const EXPERIENCE_INDEX = 2;

/**
 * Main window of the monster hunt: three monsters, the master (boss) of the stage, and the hunter's badges. A tap
 * selects a monster, and the button below summons it to the field map. `refreshMonster` redraws the window after each
 * change. `timeUpData` requests new monsters for those that were hunted; `refreshMonsterAni` shows how they replace the
 * old ones.
 */
export class InstanceGWLR extends QF_Dialog<'FuBen/ChapterMonster'> {
  private readonly master = new HuntMaster(this.view);
  /** Index of the selected monster. */
  private selectIndex = 1;

  constructor() {
    super('FuBen/ChapterMonster');
    const { view } = this;
    const monsters = view.getChild('lst_monster');
    monsters.setRenderer(this, ShowMonster);
    monsters.on('clickitem', this, () => this.onClickMonster(monsters.selectedIndex));
    view.getChild('lst_badge').setRenderer(this, ShowBadge);
    view.getChild('btn_mid').onClick(this, this.onClickMid);
    view.getChild('btn_refresh').onClick(this, this.onClickRefresh);
    view.getChild('btn_help1').onClick(this, this.onClickHelp1);
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_FB_GWLR }));
    view.getChild('btn_reward').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_DFREWARDS, rewardRecord()));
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

    // The button that replaces the monsters, with its price or the free refreshes left today. Summoned monsters stay.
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
    view.getChild('btn_refresh').enabled = this.hasMonster(({ status }) => status !== SUMMONED);

    const { starTotalNum: stars, isHadGift: isRewardClaimed } = rewardRecord();
    view.getChild('btn_reward').showRedPoint(stars > 0 && !isRewardClaimed);
    // The selection stays, but the button for the selected monster may have to change.
    this.onClickMonster(this.selectIndex);
    this.master.show();
  }

  protected override belongingsChanged(): void {
    this.refreshMonster();
  }

  // Monsters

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
    button.title = TemplateReader.getLanguageById(status === WAITING ? Text.SUMMON : Text.HUNT);
    const canCallLegion = status === SUMMONED;
    view.setPage('c_show', canCallLegion);
  }

  private onClickMid(): void {
    const monster = this.monsterAt(this.selectIndex);
    if (monster?.status === SUMMONED) InstanceGWLRLogic.goTo(monster);
    else if (monster) beginUpgrade(monster.index);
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

  // Countdowns, and replacement of hunted monsters

  /** Called several times a second: updates the countdowns, and requests new monsters for those that were hunted. */
  private timeUpData(): void {
    for (const slot of SLOTS) {
      const [card, monster] = [this.cardAt(slot), this.monsterAt(slot)];
      if (card && monster?.status === SUMMONED) showReservedTime(card, monster);
    }
    this.master.showTime();
    const isReplacing = !!this.hunt.RefresMonsterHunter;
    const isSceneChanging = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
    if (this.hasMonster(({ status }) => status === HUNTED) && !isReplacing && !isSceneChanging)
      InstanceGWLRLogic.refreshMonsterHunterReq(OF_HUNTED);
  }

  /** Replaces the cards of changed monsters: the old ones turn away together, then the new ones appear. */
  private refreshMonsterAni(): void {
    const changedCards = SLOTS.flatMap((slot) => {
      const card = this.cardAt(slot);
      const oldMonster = this.monsterAt(slot);
      const newMonster = this.hunt.RefresMonsterHunter?.find(({ index }) => index === slot);
      const isSame = oldMonster?.name === newMonster?.name && oldMonster?.status === newMonster?.status;
      if (!card || !oldMonster || isSame) return [];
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

  /** If a monster was hunted, the experience for it flies from its card to the hunter's badge. */
  private flyExperience(slot: number, card: MonsterCard): void {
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

  /** The hunter's stage, from 1. */
  private get stage(): number {
    const [stage] = this.hunt.getStageAndLevel();
    return stage;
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

  private cardAt(slot: number): MonsterCard | null {
    return this.view.getChild('lst_monster').rowAt(slot) as MonsterCard | null;
  }
}
