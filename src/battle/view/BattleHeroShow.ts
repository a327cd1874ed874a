import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { skillName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { FrameAnimation } from '../../engine/FrameAnimation';
import { Skeleton } from '../../engine/Skeleton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { BattleHeroShowData } from './BattleHeroShowData';

// What the window introduces: values of `showType`, and page numbers of the UI controller "c_type".
const SHOW_HERO = 0;
const SHOW_TEMPLE_WEAPON = 2;
const WEAPON_FRAME_MS = 200;
const FIRST_SKILL_LEVEL = 1;
/** Page of the UI controller "c_hero" for an introduction. The other pages are for new heroes of the player. */
const INTRODUCTION = 2;

/** Page numbers of the UI controller "c_lv" of a skill's slot. */
enum LevelBadge {
  SHOWN,
  HIDDEN,
}

/** Page numbers of the UI controller "c_tips" of a skill's slot. */
enum SkillNote {
  NONE,
  HIGHEST_LEVEL,
}

/**
 * Window that introduces the enemy's leader before a battle, or a temple weapon. The battle or the tutorial waits for
 * it and continues in `onHide`.
 */
export class BattleHeroShow extends QF_Window<'Common/Pubheroshow'> {
  /** Whether the opening animation is running. Until its end, the window cannot be closed. */
  private playing = false;
  private record: BattleHeroShowData | null = null;
  /** Ids of the shown hero's strengths. */
  private aryTips: string[] = [];
  private m_aniHeroShowHero: Skeleton | null = null;
  private m_AfrtifactAnim: FrameAnimation | null = null;

  constructor() {
    super('Common/Pubheroshow', { mode: 'full' });
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getHeroShowBg();
    const banner = view.getChild('bannershow');
    banner.getChild('lod_banner2').url = ResConfig.getImg('bg_banner2');
    banner.getChild('lod_banner3').url = ResConfig.getImg('bg_banner3');
    for (const place of [view.getChild('lod_bg'), view.getChild('lod_pos'), banner])
      place.onClick(this, this.closeInterfaceAndRestore);
    view.getChild('lst_goodAtList').itemRenderer = (index: number, row: UiComponent) => {
      row.getChild('text_des').text = HeroData.getTipName(this.aryTips[index]);
    };
  }

  /** Shows the hero or the weapon, and plays the opening animation. */
  override onDisplay(record: BattleHeroShowData): boolean {
    super.onDisplay(record);
    this.record = record;
    const { view } = this;
    const { showType } = record;
    view.setPage('c_type', showType);
    view.getChild('bannershow').getChild('lod_banner1').url = ResConfig.getImg(
      showType === SHOW_TEMPLE_WEAPON ? 'bg_banner4' : 'bg_banner1',
    );
    const shownId = record.heroID || record.templeID;
    if (showType === SHOW_HERO) this.showHero(shownId);
    else if (showType === SHOW_TEMPLE_WEAPON) this.showWeapon(shownId);
    this.playing = true;
    view.getTransition('t1').play(Callback.of(this, () => (this.playing = false)));
    view.getChild('bannershow').getTransition('t0').play();
    return true;
  }

  /** Introduces a hero: shows his portrait, country, class, strengths and combat skill. */
  private showHero(id: number): void {
    const { view } = this;
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    view.setPage('c_hero', INTRODUCTION);
    if (!row) return;

    for (const name of ['lod_grade', 'lod_grade1'] as const) {
      ComFunConfig.getzZICON(view.getChild(name), row.potential);
      // The opening animation makes the grade appear.
      view.getChild(name).alpha = 0;
    }
    view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row.potential);

    // The name stands above the description and below the figure.
    view.getChild('text_name').text = view.getChild('text_name2').text = row.name;
    const country = HeroData.getCountry(row.country);
    view.getChild('lod_country').url = country.icon;
    view.getChild('text_country').text = country.text;
    view.getChild('com_star').setPage('c_star', row.star);
    view.getChild('com_solider').getChild('lod_job').icon = HeroData.HERO_JOB[row.job - 1] ?? '';
    view.getChild('com_solider').getChild('text_job').text = HeroData.getJobName(row.job);

    this.aryTips = splitList(row.tipsId);
    view.getChild('lst_goodAtList').numItems = this.aryTips.length;
    view.getChild('text_des').text = row.Desc;
    this.showCombatSkill(id);

    // The figure is destroyed when the window closes. If it exists, this hero is being drawn again.
    if (this.m_aniHeroShowHero) return;
    this.m_aniHeroShowHero = new Skeleton();
    view.getChild('gra_hero').node.addChild(this.m_aniHeroShowHero);
    this.m_aniHeroShowHero.load(ResConfig.getHeroSpineAni(id));
  }

  /** Shows the first combat skill of a hero, at its highest level. */
  private showCombatSkill(hero: number): void {
    const { view } = this;
    const [skill] = HeroData.getHeroFightingSkill(hero);
    view.getChild('Com_Skill_Select1').visible = !!skill;
    if (!skill) return;
    view.getChild('text_skill').text = HeroData.getSkillDesc(skill, HeroData.HeroSkillLv, hero);
    view.getChild('text_skillname2').text = skillName(skill);
    const slot = view.getChild('Com_Skill_Select1').getChild('comSlot');
    ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skill });
    slot.setPage('c_lv', LevelBadge.HIDDEN);
    slot.setPage('c_tips', SkillNote.HIGHEST_LEVEL);
  }

  /** Shows a temple weapon with its name and its skill. */
  private showWeapon(id: number): void {
    const { view } = this;
    view.setPage('c_hero', INTRODUCTION);

    if (!this.m_AfrtifactAnim) {
      this.m_AfrtifactAnim = new FrameAnimation();
      this.m_AfrtifactAnim.interval = WEAPON_FRAME_MS;
      view.getChild('lod_godWeapon').node.addChild(this.m_AfrtifactAnim);
    }
    const animation = this.m_AfrtifactAnim;
    // The weapons have the ids 100, 200 … and their parts the ids that follow. A part has its weapon's pictures.
    const url = ResConfig.getArtifactUrl(Math.floor(id / 100));
    animation.clear();
    animation.loadAtlas(url, Callback.of(animation, animation.play, [url]));

    const row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id);
    if (!row) return;
    view.getChild('text_name').text = view.getChild('text_name2').text = row.name;
    view.getChild('Com_Skill_Select1').visible = true;
    // The skill's id stands behind the colon: "0:5100100".
    const skill = Number(splitList(row.skill, ':')[1]);
    const slot = view.getChild('Com_Skill_Select1').getChild('comSlot');
    ComSlot.setComSlot(slot, `${ComSlot.SKILL}:${skill}:1`).setOnClick(false);
    slot.setPage('c_tips', SkillNote.NONE);
    slot.setPage('c_lv', LevelBadge.HIDDEN);
    view.getChild('text_skill').text = HeroData.getTempleDesc(skill, FIRST_SKILL_LEVEL);
    // The slot shows the name of its skill.
    const nameOfSkill = slot.findChild('text_name')?.text ?? '';
    view.getChild('text_skillname2').text = nameOfSkill;
  }

  /** Continues what the window has interrupted: the beginning of a battle or the tutorial. */
  override onHide(): void {
    this.m_aniHeroShowHero?.destroy();
    this.m_aniHeroShowHero = null;
    super.onHide();
    const { record } = this;
    this.record = null;
    record?.playCtrl?.playBeginAni();
    if (SysGameConfig.GUIDE_ONGOING && record?.showType === SHOW_TEMPLE_WEAPON)
      GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  }

  override closeInterfaceAndRestore(): void {
    if (!this.playing) super.closeInterfaceAndRestore();
  }
}
