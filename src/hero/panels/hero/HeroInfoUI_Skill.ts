import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showPrices, showSource } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { awakeningStage, baseForm } from '../shared/awakening';
import { press } from '../shared/press';
import { growsWithLevel } from '../../heroes/skillTexts';
import { lenderOf, Look, showSkill, showSkillOf } from '../shared/skillCell';
import { Page } from '../../../ui/framework/Page';
import { SkillKind } from '../../heroes/skillOpenings';
import { SkillEffects } from './SkillEffects';
import {
  affordableLevels,
  areLearnedSkillsAtTop,
  canRise,
  isTooExpensive,
  leadToRequirement,
  nextCost,
  reasonNotToRise,
  requirementOf,
} from './raisingSkills';

type Cell = UiOf<'Hero3/skill_choice'>;

const { API } = Proto;
/** Values of `mode` in requests: raise a skill by one level, or as far as the hero's level allows. */
const ONE_LEVEL = 1;
const SEVERAL_LEVELS = 2;
/** Values of `mode` in `setData`. */
const OPENED = 0;
const RISEN = 1;
/** Pages of "c_unactive": the state of the selected skill. */
enum State {
  OPEN,
  LOCKED,
  TOP_LEVEL,
  /** Skills for stationed heroes cannot be raised here. */
  STATIONED,
  /** All battle skills have the highest level. */
  ALL_AT_TOP_LEVEL,
}
/** Pages of "c_all": whether the player can raise all skills with one tap. */
enum All {
  LOCKED,
  UNLOCKED,
  /** No skill can be raised. */
  NOTHING,
}
/** Pages of "c_change": whether the page says when the selected skill awakens. */
enum Awakening {
  SHOWN,
  HIDDEN,
}
/** Pages of "c_tips", which marks a skill slot. */
enum Mark {
  NONE,
  TOP_LEVEL,
  NEWLY_UNLOCKED,
}
/** Page of "c_fate" that hides the portrait on a skill's cell. */
const NO_PORTRAIT = 0;
const STRONGER_TEXT = 209028;

/**
 * The skills of a hero. Battle skills are raised here. Home skills, for stationed heroes, are only shown.
 *
 * `setData` draws the page, and runs again after each reply. `showDescrip` describes the selected skill. The buttons
 * raise the selected skill (`raiseSkill`) or all of them (`upAllSkill`).
 */
export class HeroInfoUI_Skill extends Page<'Hero3/HeroInfoUI_Skill'> {
  private hero: HeroDataClass | undefined;
  private shownKind = SkillKind.BATTLE;
  private readonly effects = new SkillEffects();

  constructor() {
    super('Hero3/HeroInfoUI_Skill');
    const { view } = this;
    const list = view.getChild('lst_Skill');
    list.setRenderer(this, this.skillRender);
    list.on('clickitem', this, () => this.showDescrip(list.selectedIndex));
    view.getChild('btn_L').onClick(this, this.showFirstOf, [SkillKind.BATTLE]);
    view.getChild('btn_R').onClick(this, this.showFirstOf, [SkillKind.STATIONED]);
    view.getChild('btn_UpLevel').onClick(this, this.onUpLevel);
    view.getChild('btn_UpLevel10').onClick(this, this.onClickLevel);
    view.getChild('btn_UpLevelAll').onClick(this, this.upAllSkill);
  }

  /** Position of the selected skill. */
  private get place(): number {
    return Math.max(0, this.view.getChild('lst_Skill').selectedIndex);
  }

  /**
   * Shows the hero's skills. `mode` says why: the player has opened the page (`OPENED`), a skill has risen (`RISEN`),
   * or anything else has changed (false).
   */
  setData(hero: HeroDataClass | undefined = this.hero, mode: number | boolean = OPENED): void {
    if (!hero) return;
    const isOtherHero = hero !== this.hero;
    this.hero = hero;
    // Replaces the listeners of the last call.
    GameEventManager.on(GameEventType.HERO_SKILL_CLICK, this, this.setClickLevel);
    GameEventManager.onMsg(API.ProtoHero_HeroOneKeyUpSkillReq, this, this.onAllRaised);
    HeroData.getHeroNameCom(hero, this.view.getChild('com_heroname'));
    this.drawAll(hero);
    const isNewView = mode === OPENED || isOtherHero;
    if (isNewView) {
      this.effects.hideEffects();
      this.showFirstOf(this.shownKind);
      return;
    }
    // The selected skill stays.
    this.drawList();
    this.showDescrip(this.place);
    const { skillUpType: hasGainedSeveralLevels } = HeroData.inst;
    // `setClickLevel` plays another effect for several levels.
    if (mode === RISEN && !hasGainedSeveralLevels) this.playEffect(this.place, 'skill1');
  }

  private onAllRaised(): void {
    this.setData(this.hero, RISEN);
  }

  /** Draws what concerns all battle skills: red dots, the button that raises all of them, and what the hero lacks. */
  private drawAll(hero: HeroDataClass): void {
    const { view } = this;
    const hasRedDot = HeroData.HeroGetRed(FunctionManageIdx.HERO_SKILL, hero);
    for (const name of ['btn_L', 'btn_UpLevelAll', 'btn_UpLevel', 'btn_UpLevel10'] as const)
      view.getChild(name).showRedPoint(hasRedDot);
    const stateOfAll = () => {
      const canAnyRise = hero.FSkLv.some((_, place) => canRise(hero, place));
      if (!canAnyRise) return All.NOTHING;
      return CharData.lv >= FunctionManage.inst.getOpenLV(FunctionManageIdx.HERO_SKILL_ALL) ? All.UNLOCKED : All.LOCKED;
    };
    view.setPage('c_all', stateOfAll());

    // What must happen before a skill of the hero can rise. No hero can exceed the player's level.
    const requirement = view.getChild('text_lv');
    const raisePlayerFirst = view.getChild('text_lv2');
    const needsPlayerLevel = !areLearnedSkillsAtTop(hero) && hero.lv >= CharData.lv;
    requirement.visible = !needsPlayerLevel;
    raisePlayerFirst.visible = needsPlayerLevel;
    requirement.text = requirementOf(hero);
  }

  /** The skill at a position of the shown list, and its level. */
  private skillAt(place: number): { skill: number; level: number } {
    const { FSkId, FSkLv, ASkId, ASkLv } = this.hero!;
    if (this.isBattleShown) return { skill: FSkId[place], level: FSkLv[place] };
    return { skill: ASkId[place], level: ASkLv[place] };
  }

  // List and description of the skills

  private showFirstOf(kind: SkillKind): void {
    this.shownKind = kind;
    this.view.setPage('c_group', kind);
    this.drawList();
    this.view.getChild('lst_Skill').selectedIndex = 0;
    this.showDescrip(0);
  }

  private get isBattleShown(): boolean {
    return this.shownKind === SkillKind.BATTLE;
  }

  private drawList(): void {
    const { FSkId, ASkId } = this.hero!;
    this.view.getChild('lst_Skill').numItems = (this.isBattleShown ? FSkId : ASkId).length;
  }

  /** Skills that were unlocked and not selected since, by the id of the hero followed by that of the skill. */
  private get newSkills(): Record<string, boolean> {
    return this.isBattleShown ? HeroData.HeroSkillNew : HeroData.HeroSkillSNew;
  }

  /** Draws a skill with its level. A locked skill shows what unlocks it. */
  private skillRender(place: number, cell: Cell): void {
    const hero = this.hero!;
    const { id: heroId } = hero;
    const { skill, level } = this.skillAt(place);
    const isUnlocked = level > 0;
    const look = isUnlocked ? Look.learned : Look.locked;
    const slot = cell.getChild('comSlot');
    if (this.isBattleShown) {
      // Heroes can exchange battle skills: the cell then has the portrait of the skill's own hero.
      showSkillOf(cell, lenderOf(heroId, skill), skill, level, look);
    } else {
      // Skills for stationed heroes have neither a portrait nor a level.
      cell.setPage('c_fate', NO_PORTRAIT);
      showSkill(slot, skill, 0, look, ComSlot.SKILLS);
    }
    slot.setPage('c_tpye', this.shownKind);
    slot.getChild('txt_mask').text = isUnlocked ? '' : HeroData.getSkillMask(place, heroId, this.shownKind);

    // Marks a skill as new or as complete. Battle skills that the player can raise now have a red dot.
    const isBattle = this.isBattleShown;
    const isNew = isUnlocked && !!this.newSkills[`${heroId}${skill}`];
    const isAtTopLevel = isBattle && level >= HeroData.HeroSkillLv;
    const markOfKnownSkill = isAtTopLevel ? Mark.TOP_LEVEL : Mark.NONE;
    slot.setPage('c_tips', isNew ? Mark.NEWLY_UNLOCKED : markOfKnownSkill);
    cell.showRedPoint(isBattle && !isNew && canRise(hero, place) && !isTooExpensive(nextCost(hero, place)));
  }

  /** Describes the selected skill. If it was marked as new, the mark disappears. */
  private showDescrip(place: number): void {
    const hero = this.hero!;
    if (this.isBattleShown) this.describeBattle(hero, place);
    else this.describeHome(hero, place);
    const heroAndSkill = `${hero.id}${this.skillAt(place).skill}`;
    if (!this.newSkills[heroAndSkill]) return;
    delete this.newSkills[heroAndSkill];
    GameEventManager.event(GameEventType.HERO_RED_POINT);
    this.drawList();
  }

  /** Describes a battle skill at its level and at the next one, with the cost of the next level. */
  private describeBattle(hero: HeroDataClass, place: number): void {
    const { view } = this;
    const skill = hero.FSkId[place];
    const level = hero.FSkLv[place];
    const topLevel = HeroData.HeroSkillLv;
    const hasNextLevel = level < topLevel;
    const stateOfSkill = () => {
      if (hero.FSkLv.every((each) => each >= topLevel)) return State.ALL_AT_TOP_LEVEL;
      if (level < 1) return State.LOCKED;
      return hasNextLevel ? State.OPEN : State.TOP_LEVEL;
    };
    view.setPage('c_unactive', stateOfSkill());
    view.getChild('text_prompt').text = reasonNotToRise(hero, place);
    // A locked skill is described at its first level.
    const descriptionNow = HeroData.getSkillDesc(skill, Math.max(level, 1), hero.id);
    const nextDescription = hasNextLevel ? HeroData.getSkillDesc(skill, level + 1, hero.id) : '';
    this.drawText(TemplateReader.getTemplateById(TemplateReader.SKILL, skill), level, descriptionNow);
    // Some skills become stronger although their description has no number that changes.
    const hidesGain = nextDescription === descriptionNow && growsWithLevel(skill);
    view.getChild('text_desc2').text = hidesGain ? TemplateReader.getLanguageById(STRONGER_TEXT) : nextDescription;
    this.drawCost();
    this.showAwakening(hero, place);
  }

  /** Shows when a skill awakens, and a button that describes its awakened form. Hides both if it cannot awaken. */
  private showAwakening(hero: HeroDataClass, place: number): void {
    const { view } = this;
    const skill = hero.FSkId[place];
    const level = hero.FSkLv[place];
    const isAwakened = HeroData.isJXSkill(skill);
    const canAwaken = !isAwakened && HeroData.isHaveJXSkill(skill);
    view.setPage('c_change', canAwaken ? Awakening.SHOWN : Awakening.HIDDEN);
    view.getChild('text_tips').text = awakeningStage(place);
    press(view.getChild('btn_tips'), this, () =>
      openPanel(PanelManageIdx.HERO_UP_SKILL, {
        idx: place,
        skillID: baseForm(skill),
        skillLv: level,
        heroID: hero.id,
      }),
    );
  }

  /** Describes a skill that works while the hero is stationed. Such skills never awaken. */
  private describeHome(hero: HeroDataClass, place: number): void {
    const { view } = this;
    const skill = hero.ASkId[place];
    const level = hero.ASkLv[place];
    const isLocked = level < 1;
    view.setPage('c_change', Awakening.HIDDEN);
    view.setPage('c_unactive', isLocked ? State.LOCKED : State.STATIONED);
    view.getChild('text_prompt').text = isLocked ? HeroData.getSkillStarTip(place, hero.id, SkillKind.STATIONED) : '';
    this.drawText(
      TemplateReader.getTemplateById(TemplateReader.SKILLS, skill),
      level,
      HeroData.getSkillSDesc(skill, Math.max(level, 1), hero.id),
    );
  }

  /** Shows name, level, description and up to two tags of the selected skill. */
  private drawText(row: { name: unknown; tips: unknown } | undefined, level: number, description: string): void {
    const { view } = this;
    const tags = splitList(row?.tips).map((id) => HeroData.getTipName(id));
    view.getChild('text_Name').text = String(row?.name ?? '');
    view.getChild('com_lv').title = level > 0 ? `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${level}` : '';
    view.getChild('text_desc').text = description;
    (['com_tips1', 'com_tips2'] as const).forEach((name, i) => {
      view.getChild(name).title = tags[i] ?? '';
      view.getChild(name).visible = !!tags[i];
    });
  }

  /** Shows what each of the three buttons costs: one level, several levels, or all skills. */
  private drawCost(): void {
    const { view, place } = this;
    const hero = this.hero!;
    // As many levels as the player's books and the hero's level allow.
    const severalLevels = affordableLevels(hero, [place]);
    const allSkills = affordableLevels(hero, [...hero.FSkLv.keys()]);
    view.getChild('btn_UpLevel10').title = TemplateReader.getLanguageById2(Text.RAISE_TIMES, severalLevels.count || 1);
    showPrices([view.getChild('com_costMore')], severalLevels.cost);
    showPrices([view.getChild('com_costAll')], allSkills.cost);
    const nextLevelCost = nextCost(hero, place);
    const label = view.getChild('com_cost');
    label.visible = !!nextLevelCost;
    if (!nextLevelCost) return;
    const icon = label.getChild('icon');
    ComSlot.setComSlot(icon, nextLevelCost, false).setOnClick(false);
    label.title = ComFunConfig.frameColorCurrItem2(nextLevelCost);
    press(icon, this, () => showSource(nextLevelCost));
  }

  refreshItem(): void {
    if (!this.hero) return;
    this.drawAll(this.hero);
    this.drawList();
    if (this.isBattleShown) this.drawCost();
  }

  // Raising skills

  onUpLevel(): void {
    this.raiseSkill(ONE_LEVEL);
  }

  onClickLevel(): void {
    this.raiseSkill(SEVERAL_LEVELS);
  }

  /** Raises the selected battle skill, or says what is missing: books, or a higher level of the hero. */
  private raiseSkill(mode: typeof ONE_LEVEL | typeof SEVERAL_LEVELS): void {
    const { hero, place } = this;
    if (!hero || !this.isBattleShown || this.isWaiting(hero)) return;
    const isUnlocked = hero.FSkLv[place] > 0;
    const isAtTopLevel = hero.FSkLv[place] >= HeroData.HeroSkillLv;
    if (!isUnlocked || isAtTopLevel) return;
    const cost = nextCost(hero, place);
    if (isTooExpensive(cost)) showSource(cost);
    else if (!canRise(hero, place)) prompt(Text.HERO_LEVEL_FIRST);
    else {
      // Decides which level-up effect is played after the reply.
      HeroData.inst.skillUpType = mode === ONE_LEVEL ? 0 : 1;
      HeroLogic.sendHeroUpSkill(hero.uid, place + 1, mode);
    }
  }

  private isWaiting({ uid }: HeroDataClass): boolean {
    return (
      Requests.isOpen(API.ProtoHero_HeroUpSkillReq, uid) || Requests.isOpen(API.ProtoHero_HeroOneKeyUpSkillReq, uid)
    );
  }

  /**
   * Raises all battle skills as far as the books suffice. Without enough books, shows where to get them. If no skill
   * can rise, leads the player to what the hero needs.
   */
  upAllSkill(): void {
    const { hero } = this;
    if (!hero || this.isWaiting(hero)) return;
    const costs = hero.FSkLv.flatMap((_, place) => (canRise(hero, place) ? [nextCost(hero, place)] : []));
    const canPayAny = costs.some((cost) => !isTooExpensive(cost));
    if (canPayAny) {
      // The value 1 plays the level-up effect for several levels after the reply.
      HeroData.inst.skillUpType = 1;
      HeroLogic.sendHeroOneKeyUpSkill(hero.uid);
    } else if (costs.length) showSource(costs[0]);
    else leadToRequirement(hero);
  }

  // Level-up effects of the skills

  /** A skill has gained several levels. `position` counts from 1. Home skills have no effect animation. */
  setClickLevel(position: number, hero: HeroDataClass, kind: number): void {
    const isShown = this.isBattleShown && hero.id === this.hero?.id;
    if (kind === SkillKind.BATTLE && isShown) this.playEffect(position - 1, 'skill10');
  }

  setAllClickLevel(position: number, hero: HeroDataClass, kind: number): void {
    this.setClickLevel(position, hero, kind);
  }

  private playEffect(place: number, effect: 'skill1' | 'skill10'): void {
    const slot = (this.view.getChild('lst_Skill').rowAt(place) as Cell | null)?.getChild('comSlot');
    if (slot) this.effects.playEffect(slot, place, effect);
  }
}
