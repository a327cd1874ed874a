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

const SHOW_HERO = 0;
const SHOW_TEMPLE_WEAPON = 2;
const WEAPON_FRAME_MS = 200;

/** Window that introduces the enemy's leader before a battle, or a temple weapon. */
export class BattleHeroShow extends QF_Window<'Common/Pubheroshow'> {
  private playing = false;
  private record: BattleHeroShowData | null = null;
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

  override onDisplay(record: BattleHeroShowData): boolean {
    super.onDisplay(record);
    this.record = record;
    const { view } = this;
    const { showType } = record;
    view.setPage('c_type', showType);
    view.getChild('bannershow').getChild('lod_banner1').url = ResConfig.getImg(
      showType === SHOW_TEMPLE_WEAPON ? 'bg_banner4' : 'bg_banner1',
    );
    if (showType === SHOW_HERO) this.showHero(record.heroID || record.templeID);
    else if (showType === SHOW_TEMPLE_WEAPON) this.showWeapon(record.heroID || record.templeID);
    this.playing = true;
    view.getTransition('t1').play(Callback.of(this, () => (this.playing = false)));
    view.getChild('bannershow').getTransition('t0').play();
    return true;
  }

  private showHero(id: number): void {
    const { view } = this;
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    view.setPage('c_hero', 2);
    if (!row) return;
    for (const name of ['lod_grade', 'lod_grade1'] as const) {
      ComFunConfig.getzZICON(view.getChild(name), row.potential);
      view.getChild(name).alpha = 0;
    }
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
    const [skill] = HeroData.getHeroFightingSkill(id);
    view.getChild('Com_Skill_Select1').visible = !!skill;
    if (skill) {
      view.getChild('text_skill').text = HeroData.getSkillDesc(skill, HeroData.HeroSkillLv, id);
      view.getChild('text_skillname2').text = skillName(skill);
      const slot = view.getChild('Com_Skill_Select1').getChild('comSlot');
      ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skill });
      slot.setPage('c_lv', 1);
      slot.setPage('c_tips', 1);
    }
    if (this.m_aniHeroShowHero) return;
    this.m_aniHeroShowHero = new Skeleton();
    view.getChild('gra_hero').node.addChild(this.m_aniHeroShowHero);
    this.m_aniHeroShowHero.load(ResConfig.getHeroSpineAni(id));
  }

  private showWeapon(id: number): void {
    const { view } = this;
    view.setPage('c_hero', 2);
    if (!this.m_AfrtifactAnim) {
      this.m_AfrtifactAnim = new FrameAnimation();
      this.m_AfrtifactAnim.interval = WEAPON_FRAME_MS;
      view.getChild('lod_godWeapon').node.addChild(this.m_AfrtifactAnim);
    }
    const ani = this.m_AfrtifactAnim;
    const url = ResConfig.getArtifactUrl(Math.floor(id / 100));
    ani.clear();
    ani.loadAtlas(url, Callback.of(ani, ani.play, [0, true, url]));
    const row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id);
    if (!row) return;
    view.getChild('text_name').text = view.getChild('text_name2').text = row.name;
    view.getChild('Com_Skill_Select1').visible = true;
    const skill = Number(splitList(row.skill, ':')[1]);
    const holder = view.getChild('Com_Skill_Select1').getChild('comSlot');
    ComSlot.setComSlot(holder, `${ComSlot.SKILL}:${skill}:1`).setOnClick(false);
    holder.setPage('c_tips', 0);
    holder.setPage('c_lv', 1);
    view.getChild('text_skill').text = HeroData.getTempleDesc(skill, 1, '', 1);
    view.getChild('text_skillname2').text = holder.findChild('text_name')?.text ?? '';
  }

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
