import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { ResConfig } from '../../../core/ResConfig';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { timer } from '../../../engine/Timers';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { TRAINING_SLOTS } from '../../heroes/rules';
import { flash } from '../shared/flash';
import { gainText, showGains } from '../shared/gains';
import { Page } from '../../../ui/framework/Page';
import { nextTraining, payableInTurn, rankPrice, trainingPrice, type TrainingSlot, trainingSlots } from './training';
import { trainingTotals } from './trainingTotals';
import { showNextSkill } from './nextTrainedSkill';

/** Milliseconds between two filled slots that light up one after the other. */
const MS_PER_SLOT = 300;
const RANK_UP_SOUND = 134;
const NO_ITEMS_TEXT = 212117;
const RAISE_PLAYER_TEXT = 211070;
/** Number of attributes that training raises: the first ones of the attribute list. */
const TRAINED_ATTRIBUTES = 3;

/** Why the page is drawn. */
enum Mode {
  SHOWN,
  /** The hero has been trained: slots that were filled now light up. */
  TRAINED,
  /** The player's items or silver have changed: filled slots stay as they are, because some may still light up. */
  CHANGED,
}
/** State of the hero's training rank: the page of "Show" in the whole view. */
enum RankState {
  TRAINING,
  /** All slots are filled, so the rank can be raised. */
  COMPLETE,
  HIGHEST,
}
/** State of a slot: the page of "Show" in its component. */
enum SlotState {
  NEEDS_LEVEL,
  LACKS_ITEMS,
  READY,
  FILLED,
}
/** Pages of "c_lv": what prevents the hero's training, with a button that leads to it. */
enum Notice {
  NONE,
  NEEDS_LEVEL,
  LACKS_ITEMS,
}

/**
 * The training of a hero. Every rank has four slots; once all are filled, the rank can be raised. One button does both
 * (`onUpRank`). After the reply, `setData` draws the page again, and the newly filled slots light up.
 */
export class HeroInfoUI_Training extends Page<'Hero3/HeroInfoUI_Training'> {
  private hero: HeroDataClass | undefined;
  /** The slots of the rank. Their `hasItem` and `hasSilver` assume that the player fills them one after the other. */
  private slots: TrainingSlot[] = [];
  private rankState = RankState.TRAINING;
  private notice = Notice.NONE;

  constructor() {
    super('Hero3/HeroInfoUI_Training');
    const { view } = this;
    view.getChild('com_cost').icon = view.getChild('lod_ItemIcon').url = ResConfig.getUItemIconUrl(
      GameDataConfig.RESOURCE_ID_SILVER,
    );
    view.getChild('btn_UpRank').onClick(this, this.onUpRank);
    view.getChild('btn_goLv').onClick(this, this.onGoLevel);
    view.getChild('btn_prop').onClick(this, this.onAttributes);
    for (const slot of TRAINING_SLOTS) view.getChild(`com_material${slot}`).onClick(this, this.onSlot, [slot]);
  }

  /**
   * Shows the hero's training. `mode` says why: the player has opened the page (0), the hero has been trained (1), or
   * the player's items or silver have changed (2).
   */
  setData(hero: HeroDataClass | undefined = this.hero, mode: Mode = Mode.SHOWN): void {
    // The items that a training has used up may arrive before the reply with the filled slots: wait for this reply.
    const isWaitingForReply = mode === Mode.CHANGED && HeroData.isTraining;
    if (!hero || isWaitingForReply) return;
    this.hero = hero;
    if (mode !== Mode.CHANGED) this.endAnimation();
    this.slots = payableInTurn(trainingSlots(hero));

    const { view } = this;
    const name = view.getChild('text_name');
    name.text = HeroData.getCurrHeroGrade(hero.id)?.Name ?? hero.name;
    name.color = SysGameConfig.HERO_RANK_COLOR[hero.potential + 1];
    const areAllFilled = this.slots.every(({ filled }) => filled);
    const stateBelowTop = areAllFilled ? RankState.COMPLETE : RankState.TRAINING;
    this.rankState = hero.rank >= HeroData.getMaxRank() ? RankState.HIGHEST : stateBelowTop;
    view.setPage('Show', this.rankState);
    // The button trains the hero or, if all slots are filled, raises the rank.
    const buttonText = this.rankState === RankState.COMPLETE ? Text.TRAINING_RANK_UP : Text.TRAIN;
    view.getChild('btn_UpRank').title = TemplateReader.getLanguageById(buttonText);

    this.drawSlots();
    // After other changes, some filled slots may still wait for their turn to light up.
    if (mode !== Mode.CHANGED) this.showFilledSlots(mode === Mode.TRAINED);
    this.showCost();
    showNextSkill(view, hero);
    this.showAttributes();
    GameEventManager.event(GameEventType.HERO_IN_RED_DOT);
  }

  refreshItem(): void {
    this.setData(this.hero, Mode.CHANGED);
  }

  override onHide(): void {
    super.onHide();
    this.endAnimation();
  }

  // Drawing the training slots

  /** Draws the four slots and the red dot of the training button. */
  private drawSlots(): void {
    for (const entry of this.slots) this.drawSlot(entry);
    const canFillAny = this.slots.some(
      ({ filled, isReached, hasItem, hasSilver }) => !filled && isReached && hasItem && hasSilver,
    );
    const canTrain = this.rankState === RankState.TRAINING && canFillAny;
    this.view.getChild('btn_UpRank').showRedPoint(canTrain);
  }

  /** Shows which slots are filled. After a training, the newly filled ones light up one after the other. */
  private showFilledSlots(isAfterTraining: boolean): void {
    const filledSlots = this.slots.filter(({ filled }) => filled);
    // After the reply, `IsTrain` has 0 for each slot that was empty before the training.
    const wasEmpty = ({ slot }: TrainingSlot) => HeroData.IsTrain[`${this.hero!.id}${slot}`] === 0;
    const newlyFilled = isAfterTraining ? filledSlots.filter(wasEmpty) : [];
    for (const entry of filledSlots) if (!newlyFilled.includes(entry)) this.markFilled(entry.slot);
    // `false` keeps the timers of the other slots.
    newlyFilled.forEach(({ slot }, i) => timer.once(MS_PER_SLOT * i, this, this.flash, [slot], false));
  }

  /** Shows the attribute that a slot gives and the item that fills it. An empty slot also shows what the hero lacks. */
  private drawSlot(entry: TrainingSlot): void {
    const { slot, key, bonus, item, count, level, filled, isReached, hasItem, hasSilver } = entry;
    const part = this.view.getChild(`com_material${slot}`);
    part.getChild('text_prop').text = `${TemplateReader.getPropertyToName(key)} +${bonus}`;
    const itemSlot = ComSlot.setComSlot(part.getChild('com_item'), `${ComSlot.ITEM}:${item}:0`, false);
    itemSlot.setOnClick(false);
    if (filled) {
      part.showRedPoint(false);
      return;
    }

    const stateOf = () => {
      if (!isReached) return SlotState.NEEDS_LEVEL;
      return hasItem && hasSilver ? SlotState.READY : SlotState.LACKS_ITEMS;
    };
    const state = stateOf();
    part.setPage('Show', state);
    part.showRedPoint(state === SlotState.READY && this.rankState === RankState.TRAINING);
    part.getChild('text_tarin').text = TemplateReader.getLanguageById(Text.NEEDS_HERO_LEVEL, level);
    if (isReached) itemSlot.setNum(ComFunConfig.frameValue(count));
    // Green if the player has enough items, otherwise red.
    part.getChild('com_item').getChild('text_num').color = hasItem
      ? GameDataConfig.RGB_C_ZiSeManZuLvColor
      : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  private markFilled(slot: TrainingSlot['slot']): void {
    HeroData.IsTrain[`${this.hero!.id}${slot}`] = 1;
    this.view.getChild(`com_material${slot}`).setPage('Show', SlotState.FILLED);
  }

  private flash(slot: TrainingSlot['slot']): void {
    this.markFilled(slot);
    const part = this.view.getChild(`com_material${slot}`);
    part.getTransition('mc_click').play();
    flash(part.getChild('ani_train'));
  }

  private endAnimation(): void {
    timer.clearAll(this);
  }

  private onSlot(slot: TrainingSlot['slot']): void {
    const isEmpty = this.slots.some((entry) => entry.slot === slot && !entry.filled);
    if (isEmpty && this.rankState !== RankState.HIGHEST) this.openSlot(slot);
  }

  private openSlot(slot: number): void {
    openPanel(PanelManageIdx.HERO_DROP_ITEM, { heroData: this.hero!, lackIdx: slot });
  }

  // Cost of the next training, and what the hero or the player lacks for it

  /** Shows the silver that the next tap on the training button costs, or what prevents the training. */
  private showCost(): void {
    const { view, hero, rankState } = this;
    if (!hero || rankState === RankState.HIGHEST) {
      this.setNotice(Notice.NONE);
      return;
    }
    const price = rankState === RankState.COMPLETE ? rankPrice(hero) : trainingPrice(this.slots);
    view.getChild('com_cost').title = ComFunConfig.frameColorCurrSilver(price);

    // Says why no empty slot can be filled. If only silver is missing, the red price says it already.
    const reachedSlots = this.slots.filter(({ filled, isReached }) => !filled && isReached);
    const hasItemForAny = reachedSlots.some(({ hasItem }) => hasItem);
    if (rankState === RankState.COMPLETE || hasItemForAny) this.setNotice(Notice.NONE);
    else if (reachedSlots.length) this.setNotice(Notice.LACKS_ITEMS, TemplateReader.getLanguageById(NO_ITEMS_TEXT));
    else {
      // No hero can exceed the player's level.
      const isBelowPlayer = hero.lv < CharData.lv;
      const text = isBelowPlayer
        ? TemplateReader.getLanguageById(Text.RAISE_HERO, [hero.lv, CharData.lv])
        : TemplateReader.getLanguageById(RAISE_PLAYER_TEXT);
      this.setNotice(Notice.NEEDS_LEVEL, text);
    }
  }

  private setNotice(notice: Notice, text = ''): void {
    this.notice = notice;
    this.view.setPage('c_lv', notice);
    if (text) this.view.getChild('text_lv').text = text;
  }

  /** The button beside the notice: leads to the missing items, or to where the hero or the player gains levels. */
  private onGoLevel(): void {
    if (this.notice === Notice.LACKS_ITEMS) this.onUpRank();
    else if (this.hero!.lv < CharData.lv)
      GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_LV);
    else
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
        itemID: GameDataConfig.RESOURCE_ID_EXP,
        memo: TemplateReader.getLanguageById(Text.PLAYER_LEVEL_FIRST),
      });
  }

  /**
   * The training button: fills every slot that can be filled now or, if all are filled, raises the rank. If neither is
   * possible, shows where to get what is missing.
   */
  private onUpRank(): void {
    const { hero, rankState } = this;
    if (!hero || rankState === RankState.HIGHEST) return;
    if (rankState === RankState.COMPLETE) {
      this.raiseRank(hero);
      return;
    }
    const step = nextTraining(this.slots);
    if (step.kind === 'train') HeroLogic.sendHeroOneKeyTrain(hero.uid);
    else if (step.kind === 'item') this.openSlot(step.slot);
    else if (step.kind === 'silver') HeroData.getMoneyFrom(step.silver);
    // Every empty slot needs a higher level of the hero.
    else HeroData.getTips();
  }

  /** Requests the next training rank, or shows where to get the missing silver. */
  private raiseRank(hero: HeroDataClass): void {
    const price = rankPrice(hero);
    if (CharData.silver < price) {
      HeroData.getMoneyFrom(price);
      return;
    }
    if (Requests.isOpen(Proto.API.ProtoHero_HeroUpRankReq, hero.uid)) return;
    // The window that opens after the reply compares these attributes with the new ones.
    HeroData.HeroPrePropstar = { ...hero.attributes };
    HeroLogic.sendHeroUpRankReq(hero.uid);
    QF_SoundManager.playOtherSound(RANK_UP_SOUND);
  }

  // Attributes that training gives

  /** Shows what training has added to attack, defence and health, and what it will have added at the next rank. */
  private showAttributes(): void {
    const { now, next } = trainingTotals(this.hero!);
    const isHighest = this.rankState === RankState.HIGHEST;
    const nextTotals = isHighest ? now : next;
    // Slots and completed ranks add fixed values; completed ranks also add percentages, `shares`.
    const textOf = (key: string, { slots, ranks, shares }: typeof now) =>
      gainText({ share: shares[key] ?? 0, flat: (slots[key] ?? 0) + (ranks[key] ?? 0) });
    const trainedAttributes = HeroData.getNewProp().slice(0, TRAINED_ATTRIBUTES);
    const gains = trainedAttributes.map(([key]) => ({ key, now: textOf(key, now), next: textOf(key, nextTotals) }));
    showGains(this.view.getChild('lst_prop'), gains, isHighest);
    const hasFilledSlot = Object.keys(now.slots).length > 0;
    this.view.getChild('btn_prop').visible = hasFilledSlot;
  }

  private onAttributes(): void {
    const { slots, ranks } = trainingTotals(this.hero!).now;
    openPanel(PanelManageIdx.HEROPROPPOP, { prop: slots, second: ranks });
  }
}
