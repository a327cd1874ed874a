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
import { press } from '../shared/press';
import { Page } from '../../../ui/framework/Page';
import { payableInTurn, nextTraining, rankPrice, type TrainingSlot, trainingSlots, trainingTotals } from './training';

/** Milliseconds between two filled slots that light up one after the other. */
const MS_PER_SLOT = 300;
const RANK_UP_SOUND = 134;
const NO_ITEMS_TEXT = 212117;
const RAISE_PLAYER_TEXT = 211070;
const NEXT_SKILL_TEXT = 201196;
const OPENS_AT_RANK_TEXT = 201209;
const SKILLS_OF_A_KIND = 4;

enum Mode {
  shown,
  trained,
  changed,
}
enum Rank {
  training,
  complete,
  highest,
}
enum Slot {
  level,
  lacking,
  ready,
  filled,
}
enum Notice {
  none,
  level,
  items,
}

/** The training of a hero. Every rank has four slots; once all are filled, the rank can be raised. */
export class HeroInfoUI_Training extends Page<'Hero3/HeroInfoUI_Training'> {
  private hero: HeroDataClass | undefined;
  private slots: TrainingSlot[] = [];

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

  private get state(): Rank {
    return this.view.findController('Show')!.selectedIndex;
  }

  setData(hero: HeroDataClass | undefined = this.hero, mode: number | boolean = Mode.shown): void {
    if (!hero || (mode === Mode.changed && HeroData.isTraining)) return;
    const { view } = this;
    this.hero = hero;
    if (mode !== Mode.changed) this.endAnimation();
    this.slots = trainingSlots(hero);
    const name = view.getChild('text_name');
    name.text = HeroData.getCurrHeroGrade(hero.id)?.Name ?? hero.name;
    name.color = SysGameConfig.HERO_RANK_COLOR[hero.potential + 1];
    const stateOf = () => {
      if (hero.rank >= HeroData.getMaxRank()) return Rank.highest;
      return this.slots.every(({ filled }) => filled) ? Rank.complete : Rank.training;
    };
    view.setPage('Show', stateOf());
    view.getChild('btn_UpRank').title = TemplateReader.getLanguageById(
      this.state === Rank.complete ? Text.TRAINING_RANK_UP : Text.TRAIN,
    );
    this.drawSlots(Number(mode));
    this.showCost();
    this.showSkill();
    this.showAttributes();
    GameEventManager.event(GameEventType.HERO_IN_RED_DOT);
  }

  refreshItem(): void {
    this.setData(this.hero, Mode.changed);
  }

  override onHide(): void {
    super.onHide();
    this.endAnimation();
  }

  // Drawing the training slots

  private drawSlots(mode: number): void {
    const { view, hero } = this;
    const fresh: TrainingSlot[] = [];
    for (const entry of payableInTurn(this.slots)) {
      const { slot, key, bonus, item, count, level, filled, isReached, hasItem, hasSilver } = entry;
      const part = view.getChild(`com_material${slot}`);
      part.getChild('text_prop').text = `${TemplateReader.getPropertyToName(key)} +${bonus}`;
      const cell = ComSlot.setComSlot(part.getChild('com_item'), `${ComSlot.ITEM}:${item}:0`, false).setOnClick(false);
      if (filled) {
        const isSeen = HeroData.IsTrain[`${hero!.id}${slot}`] !== 0;
        if (mode === Mode.trained && !isSeen) fresh.push(entry);
        else if (mode !== Mode.changed) this.markFilled(slot);
        part.showRedPoint(false);
        continue;
      }
      const stateOf = () => {
        if (!isReached) return Slot.level;
        return hasItem && hasSilver ? Slot.ready : Slot.lacking;
      };
      const state = stateOf();
      part.setPage('Show', state);
      part.showRedPoint(state === Slot.ready && this.state === Rank.training);
      part.getChild('text_tarin').text = TemplateReader.getLanguageById(Text.NEEDS_HERO_LEVEL, level);
      if (isReached) cell.setNum(ComFunConfig.frameValue(count));
      part.getChild('com_item').getChild('text_num').color = hasItem
        ? GameDataConfig.RGB_C_ZiSeManZuLvColor
        : GameDataConfig.RGB_C_JINGSHIHONGColor;
    }
    view
      .getChild('btn_UpRank')
      .showRedPoint(
        this.slots.some(({ filled, isReached, hasItem, hasSilver }) => !filled && isReached && hasItem && hasSilver) &&
          this.state === Rank.training,
      );
    this.animateFilled(fresh);
  }

  private markFilled(slot: TrainingSlot['slot']): void {
    HeroData.IsTrain[`${this.hero!.id}${slot}`] = 1;
    this.view.getChild(`com_material${slot}`).setPage('Show', Slot.filled);
  }

  /** Slots that have just been filled light up one after the other. */
  private animateFilled(fresh: readonly TrainingSlot[]): void {
    if (!fresh.length) return;
    fresh.forEach(({ slot }, i) => timer.once(MS_PER_SLOT * i, this, this.flash, [slot], false));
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
    const entry = this.slots.find((one) => one.slot === slot);
    if (entry && !entry.filled && this.state !== Rank.highest) this.openSlot(slot);
  }

  private openSlot(slot: number): void {
    openPanel(PanelManageIdx.HERO_DROP_ITEM, { heroData: this.hero!, lackIdx: slot });
  }

  // Cost of the next training, and what the hero or the player lacks for it

  private showCost(): void {
    const { view, hero, state } = this;
    if (!hero || state === Rank.highest) {
      view.setPage('c_lv', Notice.none);
      return;
    }
    const open = payableInTurn(this.slots).filter(({ filled }) => !filled);
    const withItem = open.filter(({ isReached, hasItem }) => isReached && hasItem);
    const ready = withItem.filter(({ hasSilver }) => hasSilver);
    const silver =
      state === Rank.complete
        ? rankPrice(hero)
        : (ready.length ? ready : withItem.slice(0, 1)).reduce((sum, entry) => sum + entry.silver, 0);
    view.getChild('com_cost').title = ComFunConfig.frameColorCurrSilver(silver);
    const noticeOf = () => {
      if (open.length && open.every(({ isReached }) => !isReached)) return Notice.level;
      return state === Rank.training && !withItem.length ? Notice.items : Notice.none;
    };
    const notice = noticeOf();
    view.setPage('c_lv', notice);
    if (notice === Notice.items) view.getChild('text_lv').text = TemplateReader.getLanguageById(NO_ITEMS_TEXT);
    else if (notice === Notice.level)
      view.getChild('text_lv').text =
        hero.lv < CharData.lv
          ? TemplateReader.getLanguageById(Text.RAISE_HERO, [hero.lv, CharData.lv])
          : TemplateReader.getLanguageById(RAISE_PLAYER_TEXT);
  }

  private onGoLevel(): void {
    if (this.view.findController('c_lv')!.selectedIndex === Notice.items) this.onUpRank();
    else if (this.hero!.lv < CharData.lv)
      GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_LV);
    else
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
        itemID: GameDataConfig.RESOURCE_ID_EXP,
        memo: TemplateReader.getLanguageById(Text.PLAYER_LEVEL_FIRST),
      });
  }

  /** Trains every slot that can be trained now. If all slots are filled, raises the rank. */
  private onUpRank(): void {
    const { hero, state } = this;
    if (!hero || state === Rank.highest) return;
    if (state === Rank.complete) {
      this.raiseRank(hero);
      return;
    }
    const step = nextTraining(this.slots);
    if (step.kind === 'train') HeroLogic.sendHeroOneKeyTrain(hero.uid);
    else if (step.kind === 'item') this.openSlot(step.slot);
    else if (step.kind === 'silver') HeroData.getMoneyFrom(step.silver);
    else HeroData.getTips();
  }

  private raiseRank(hero: HeroDataClass): void {
    const price = rankPrice(hero);
    if (CharData.silver < price) {
      HeroData.getMoneyFrom(price);
      return;
    }
    if (Requests.isOpen(Proto.API.ProtoHero_HeroUpRankReq, hero.uid)) return;
    HeroData.HeroPrePropstar = { ...hero.attributes };
    HeroLogic.sendHeroUpRankReq(hero.uid);
    QF_SoundManager.playOtherSound(RANK_UP_SOUND);
  }

  // Attributes and skills that training gives

  private showAttributes(): void {
    const totals = trainingTotals(this.hero!);
    const atTop = this.state === Rank.highest;
    const text = (key: string, { slots, ranks, shares }: typeof totals.now) =>
      gainText({ share: shares[key] ?? 0, flat: (slots[key] ?? 0) + (ranks[key] ?? 0) });
    const gains = HeroData.getNewProp()
      .slice(0, 3)
      .map(([key]) => ({ key, now: text(key, totals.now), next: text(key, atTop ? totals.now : totals.next) }));
    showGains(this.view.getChild('lst_prop'), gains, atTop);
    this.view.getChild('btn_prop').visible = Object.keys(totals.now.slots).length > 0;
  }

  private onAttributes(): void {
    const { slots, ranks } = trainingTotals(this.hero!).now;
    openPanel(PanelManageIdx.HEROPROPPOP, { prop: slots, second: ranks });
  }

  /** In some editions of the game, training ranks unlock skills. Shows the skill that is unlocked next. */
  private showSkill(): void {
    const { view, hero } = this;
    const { FSkLv, ASkLv, id, rank } = hero!;
    const next =
      CharData.isTV() && !(FSkLv[SKILLS_OF_A_KIND - 1] && ASkLv[SKILLS_OF_A_KIND - 1])
        ? [FSkLv, ASkLv]
            .map((levels, kind) => {
              const index = levels.slice(0, SKILLS_OF_A_KIND).findIndex((level) => !level);
              return { kind, index, opens: index < 0 ? -1 : HeroData.getLockRank(index, id, kind) };
            })
            .filter(({ opens }) => opens >= 0)
            .sort((a, b) => a.opens - b.opens)[0]
        : undefined;
    view.setPage('c_skill', next ? 1 : 0);
    if (!next) return;
    const [type, skill] = next.kind
      ? [ComSlot.SKILLS, hero!.ASkId[next.index]]
      : [ComSlot.SKILL, hero!.FSkId[next.index]];
    const cell = view.getChild('com_skill1');
    ComSlot.setComSlot(cell, `${type}:${skill}:1`).setOnClick(false);
    cell.setPage('c_active', 2);
    cell.setPage('c_lv', 1);
    cell.getChild('txt_mask').text = TemplateReader.getLanguageById(OPENS_AT_RANK_TEXT, next.opens);
    view.getChild('text_skill').text = TemplateReader.getLanguageById(NEXT_SKILL_TEXT, next.opens - rank + 1);
    press(cell, this, () =>
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: [type, skill, 1, 1, next.index, id].join(':') }),
    );
  }
}
