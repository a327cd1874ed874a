import { GameDataConfig } from '../../../core/GameDataConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Text } from '../../../core/texts';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { SkillOf } from '../detail/skillRecords';
import { awakeningStage } from '../shared/awakening';
import { press } from '../shared/press';
import { Look, showSkill, type SkillSlot } from '../shared/skillCell';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { learnsByTraining, SkillKind } from '../../heroes/skillOpenings';

const BATTLE_SKILLS = 4;
const AWAKENS_AT_TEXT = 1106028;
/** Pages of "c_skill": which skills the page shows. */
enum ShownSkills {
  NONE,
  NEXT_AWAKENING,
  ALL = 3,
}

/**
 * The skills on the page that raises a hero's star. The first stars unlock his skills; later ones awaken them, which
 * replaces a skill by a stronger form with an id of its own. `show` lists all skills and marks the next one that a star
 * unlocks or awakens.
 */
export class StarSkills {
  private hero!: HeroDataClass;
  /** The skills that the hero unlocks next, each as "kind:star that unlocks the skill:skill". */
  private skillUpAry: string[] = [];

  constructor(private readonly view: UiOf<'Hero3/HeroInfoUI_Star'>) {
    view.getChild('btn_allSkill').onClick(this, this.openUpSkillPage);
    const skills = view.getChild('lst_skill');
    skills.itemRenderer = (index: number, slot: SkillSlot) => this.allSkillRender(index, slot);
    skills.on('clickitem', this, (slot: SkillSlot) => this.getClickSkillSlot(skills.getChildIndex(slot)));
  }

  /** Shows the skills of a hero. */
  show(hero: HeroDataClass): void {
    this.hero = hero;
    // In some editions of the game, heroes learn their skills by training. Stars then only awaken them.
    if (learnsByTraining()) {
      this.showJXCombine(hero);
      return;
    }
    this.view.setPage('c_skill', ShownSkills.ALL);
    this.skillUpAry = HeroData.getHeroSkillByStar(hero.id, hero.star);
    this.view.getChild('lst_skill').numItems = hero.FSkId.length + hero.ASkId.length;
  }

  /** Whether the hero has all ordinary stars. The next ones awaken his skills. */
  private get canAwaken(): boolean {
    return this.hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
  }

  // The next awakening

  /** Shows the skill that a later star awakens next, beside its awakened form. */
  private showJXCombine(hero: HeroDataClass): void {
    const { view } = this;
    // Skills awaken in their order: the number of awakened ones is the position of the next.
    const place = HeroData.getSkillNumByStar(hero.star);
    const hasNextAwakening = this.canAwaken && place < BATTLE_SKILLS;
    view.setPage('c_skill', hasNextAwakening ? ShownSkills.NEXT_AWAKENING : ShownSkills.NONE);
    if (!hasNextAwakening) return;
    view.getChild('text_title').text = awakeningStage(place, Text.AWAKENING_STAGE);
    const skill = hero.FSkId[place];
    this.showForm(view.getChild('btn_skill'), hero, place, skill);
    this.showForm(view.getChild('btn_newSkill'), hero, place, skill + GameDataConfig.HERO_UP_SKILL);
  }

  /** Shows the present or the awakened form of the hero's skill at the position `place`. A tap describes this form. */
  private showForm(slot: SkillSlot, hero: HeroDataClass, place: number, skill: number): void {
    const level = hero.FSkLv[place];
    const shownLevel = level || 1;
    showSkill(slot, skill, shownLevel, level > 0 ? Look.learned : Look.locked);
    slot.getChild('txt_mask').text = HeroData.getSkillMask(place, hero.id, SkillKind.BATTLE);
    press(slot, this, () => this.showSkillDesc(skill, shownLevel, place, ComSlot.SKILL));
  }

  showSkillDesc(skill: number, level: number, index: number, kind: number): void {
    openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
      // "kind:skill:level:mode:place:unit"
      str: [kind, skill, level, 0, index, this.hero.id].join(':'),
    });
  }

  // The list of all skills

  /** The skill at a position of the list, which contains the battle skills and then those for stationed heroes. */
  private skillAt(index: number): { kind: number; id: number; level: number; place: number } {
    const { FSkId, FSkLv, ASkId, ASkLv } = this.hero;
    if (index < BATTLE_SKILLS) return { kind: ComSlot.SKILL, id: FSkId[index], level: FSkLv[index], place: index };
    const place = index - BATTLE_SKILLS;
    return { kind: ComSlot.SKILLS, id: ASkId[place], level: ASkLv[place], place };
  }

  /** Draws a skill. The next one that a star unlocks or awakens says at which star. */
  allSkillRender(index: number, slot: SkillSlot): void {
    const { kind, id, level, place } = this.skillAt(index);
    const isBattleSkill = index < BATTLE_SKILLS;
    const isUnlocked = level > 0;
    const isNext = this.getSKillRight(id);
    const awakensNext = isNext && isBattleSkill && isUnlocked && this.canAwaken && !isAwakened(id);
    const lookOf = () => {
      if (isUnlocked) return awakensNext ? Look.later : Look.learned;
      // `Look.locked` shows the star that unlocks the skill, `Look.later` the text `text_tips`, which is empty here.
      return isNext ? Look.locked : Look.later;
    };
    showSkill(slot, id, level, lookOf(), kind);
    slot.getChild('text_tips').text = awakensNext ? awakeningStage(place, AWAKENS_AT_TEXT) : '';
    slot.getChild('img_mask').visible = slot.getChild('img_lock2').visible = !isUnlocked;
    const list = isBattleSkill ? SkillKind.BATTLE : SkillKind.STATIONED;
    slot.getChild('txt_mask').text = HeroData.getSkillMask(place, this.hero.id, list);
  }

  /** Whether this skill is the next one that a star unlocks or awakens. */
  getSKillRight(skill: number): boolean {
    const { FSkId: battleSkills } = this.hero;
    if (!this.canAwaken) return this.skillUpAry.some((entry) => Number(entry.split(':')[2]) === skill);
    // Skills awaken in their order. If all are awakened, the last one counts as the next.
    const nextToAwaken = battleSkills.find((id) => !isAwakened(id)) ?? battleSkills.at(-1);
    return skill === nextToAwaken;
  }

  /** Called when the player taps a skill in the list: describes it and, if it can still awaken, its awakened form. */
  private getClickSkillSlot(index: number): void {
    const { kind, id, level } = this.skillAt(index);
    const { id: heroId } = this.hero;
    const isLocked = level < 1 ? 1 : 0;
    openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, {
      // "kind:skill:level:locked:position:hero"
      str: [kind, id, level, isLocked, index, heroId].join(':'),
      type: HeroData.getHeroAttributes(heroId) ? SkillOf.OWNED_HERO : SkillOf.OFFERED_HERO,
    });
  }

  openUpSkillPage(): void {
    openPanel(PanelManageIdx.HERO_UP_SKILL_ALL, { id: this.hero.id });
  }
}

/** Whether a battle skill of a hero has its stronger form: the id of this form is higher by `HERO_UP_SKILL`. */
const isAwakened = (skill: number): boolean => skill >= GameDataConfig.HERO_UP_SKILL;
