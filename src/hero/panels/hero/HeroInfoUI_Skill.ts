import { ComFunConfig } from '../../../core/ComFunConfig';
import { affordableSteps } from '../../../core/costs';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { splitList } from '../../../core/splitList';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showPrices, showSource } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { skillSteps } from '../../heroes/skillLevels';
import { awakeningStage, baseForm } from '../shared/awakening';
import { playerExperience } from '../shared/LevelPage';
import { press } from '../shared/press';
import { growsWithLevel } from '../../heroes/skillTexts';
import { lenderOf, Look, showSkill, showSkillOf, type SkillSlot } from '../shared/skillCell';
import { Page } from '../../../ui/framework/Page';
import { canFillRank } from './training';
import { learnsByTraining, SkillKind } from '../../heroes/skillOpenings';

type Cell = UiOf<'Hero3/skill_choice'>;
type Effect = 'skill1' | 'skill10';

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
const AT_LIMIT_TEXT = 209016;
const STRONGER_TEXT = 209028;
const STAR_FIRST_TEXT = 212126;

/** The skills of a hero. Battle skills are raised here. Home skills, for stationed heroes, are only shown. */
export class HeroInfoUI_Skill extends Page<'Hero3/HeroInfoUI_Skill'> {
  private hero: HeroDataClass | undefined;
  private shownKind = SkillKind.BATTLE;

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
      this.hideEffects();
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
    view.setPage('c_unactive', stateOf(hero, level));
    view.getChild('text_prompt').text = reasonNotToRise(hero, place);
    // A locked skill is described at its first level.
    const descriptionNow = HeroData.getSkillDesc(skill, Math.max(level, 1), hero.id);
    const hasNextLevel = level < HeroData.HeroSkillLv;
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
   * Raises all battle skills as far as the books suffice. If none can rise, leads the player to what the hero needs.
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
    else this.leadToRequirement(hero);
  }

  /** Called when no skill of the hero can rise. Leads the player to what the hero needs: a new skill or a higher level. */
  private leadToRequirement(hero: HeroDataClass): void {
    if (areLearnedSkillsAtTop(hero)) {
      const page = learnsByTraining() ? FunctionManageIdx.HERO_TRAINGING : FunctionManageIdx.HERO_ASCEND_STAR;
      GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, page);
      return;
    }
    // No hero can exceed the player's level, but he may be able to unlock another skill.
    const isAtPlayersLevel = hero.lv >= CharData.lv;
    const hasLockedSkill = hero.FSkLv.some((level) => level < 1);
    const unlockingHint = isAtPlayersLevel && hasLockedSkill ? openingHint(hero) : undefined;
    if (unlockingHint) prompt(unlockingHint);
    else this.cometoLvPage(hero);
  }

  /** Opens the hero's level page. If he has reached the player's level, shows how the player gains levels instead. */
  private cometoLvPage(hero: HeroDataClass): void {
    if (hero.lv < CharData.lv) GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_LV);
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, playerExperience());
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

  /** Animations by the position of the skill and their name. */
  private readonly effects = new Map<string, UiMovieClip>();

  /** Plays a level-up effect over a skill. Each skill keeps its own animations. */
  private playEffect(place: number, effect: Effect): void {
    const slot = (this.view.getChild('lst_Skill').rowAt(place) as Cell | null)?.getChild('comSlot');
    if (!slot) return;
    const key = `${place}${effect}`;
    const clip = this.effects.get(key) ?? createEffect(slot, effect);
    if (!clip) return;
    this.effects.set(key, clip);
    slot.addChild(clip);
    clip.playOnce();
  }

  private hideEffects(): void {
    for (const clip of this.effects.values()) clip.visible = false;
  }
}

/** Creates a level-up effect. Its place in the slot is marked by a child with the name of the effect. */
function createEffect(slot: SkillSlot, effect: Effect): UiMovieClip | null {
  const clip = UiPackage.create('UIAni', `ani_${effect}`) as UiMovieClip | null;
  if (!clip) return null;
  clip.touchable = false;
  const { x, y } = slot.getChild(effect);
  clip.setXY(x - clip.width / 2, y - clip.height / 2);
  return clip;
}

function stateOf(hero: HeroDataClass, level: number): State {
  const topLevel = HeroData.HeroSkillLv;
  if (hero.FSkLv.every((each) => each >= topLevel)) return State.ALL_AT_TOP_LEVEL;
  if (level < 1) return State.LOCKED;
  return level >= topLevel ? State.TOP_LEVEL : State.OPEN;
}

/** Text that says why a battle skill cannot rise now; empty if it can. */
function reasonNotToRise(hero: HeroDataClass, place: number): string {
  const level = hero.FSkLv[place];
  if (level < 1) return HeroData.getSkillStarTip(place, hero.id, SkillKind.BATTLE);
  if (level >= HeroData.HeroSkillLv) return TemplateReader.getLanguageById(Text.HIGHEST_LEVEL);
  const isAtHerosLimit = level >= HeroData.getDataLv(hero.lv);
  return isAtHerosLimit ? TemplateReader.getLanguageById(AT_LIMIT_TEXT) : '';
}

/** Text that says how to open the hero's locked skills; 0 if the player cannot open them now. */
function openingHint(hero: HeroDataClass): TextId {
  if (learnsByTraining()) return canFillRank(hero) ? Text.TRAIN_TO_LEARN : 0;
  return HeroData.HeroGetRed(FunctionManageIdx.HERO_ASCEND_STAR, hero) ? STAR_FIRST_TEXT : 0;
}

/** Whether a battle skill is below the highest level that the hero's level allows. */
export function canRise(hero: HeroDataClass, place: number): boolean {
  const level = hero.FSkLv[place];
  return level > 0 && level < Math.min(HeroData.HeroSkillLv, HeroData.getDataLv(hero.lv));
}

/**
 * Whether all learned skills are at the highest level, so that the hero must first unlock another skill: with a star,
 * or in some editions of the game by training.
 */
const areLearnedSkillsAtTop = ({ FSkLv }: HeroDataClass): boolean =>
  FSkLv.every((level) => level < 1 || level >= HeroData.HeroSkillLv);

/** Text that says what the hero needs before a skill can rise: a new skill or a higher level. */
function requirementOf(hero: HeroDataClass): string {
  if (areLearnedSkillsAtTop(hero))
    return TemplateReader.getLanguageById(learnsByTraining() ? Text.TRAIN_TO_LEARN : STAR_FIRST_TEXT);
  const levelsForNext = hero.FSkLv.map((level) => HeroData.getTMLv(level + 1));
  const levelForAllSkills = Math.min(SysGameConfig.HERO_LV_MAX, Math.max(...levelsForNext));
  return TemplateReader.getLanguageById(Text.RAISE_HERO, [hero.lv, levelForAllSkills]);
}

function nextCost(hero: HeroDataClass, place: number): string {
  return HeroData.getCostAry(hero.FSkLv[place] + 1, SkillKind.BATTLE, hero.potential, hero.OldFSkLv[place]);
}

/** Whether the player has too few books for a cost. Despite its name, `setIsCanUp` returns this. */
const isTooExpensive = (cost: string): boolean => HeroData.setIsCanUp(cost);

/**
 * Number of levels and total cost of one tap that raises these skills as far as the books and the hero's level allow.
 */
function affordableLevels(hero: HeroDataClass, places: readonly number[]): { count: number; cost: string } {
  const costOf = (shownLevel: number, serverLevel: number) =>
    HeroData.getCostAry(shownLevel, SkillKind.BATTLE, hero.potential, serverLevel);
  return affordableSteps(...places.map((place) => skillSteps(hero.OldFSkLv[place], hero.lv, costOf)));
}
