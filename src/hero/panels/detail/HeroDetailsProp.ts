import { openPanel } from '../../../core/openPanel';
import { copyOf } from '../../../proto/codec';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { PointerInfo } from '../../../engine/Input';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { HeroData } from '../../heroes/HeroData';
import { secondJobName } from '../shared/jobs';
import { press } from '../shared/press';
import { Look, NO_PORTRAIT, showSkillOf } from '../shared/skillCell';
import { showAttributes } from './attributeList';
import { type DetailRecord, isOtherPlayersHero } from './detailRecords';
import { fitTo } from './fitTo';
import { Page } from '../../../ui/framework/Page';
import { type AnyShown, Group, type SkillCell, skillCells } from './detailSkills';
import { SkillOf } from './skillRecords';

const TWO_JOBS_TEXT = 212042;
/** Argument of `getTipName`: returns the description of a tag instead of its name. */
const DESCRIPTION = 1;
/** The list in which each group of skills is shown. */
const LISTS = {
  [Group.BATTLE]: 'lst_skillList',
  [Group.INTERIOR]: 'lst_skillList',
  [Group.TALENT]: 'lst_skillList2',
  [Group.JOB]: 'lst_jobskill',
} as const;

/** Pages of "c_open": the group of job skills shows a note until the hero has chosen a second job. */
enum JobSkills {
  LIST,
  NOTE,
}

/**
 * Name, tags, skills and attributes of a hero: of the player's own, of another player's, or of one whom the player does
 * not own. The skills are in four groups, each with a button: battle skills, skills that work while the hero is
 * stationed, the talent skill, and the skills of his second job. `changeList` lists one group.
 */
export class HeroDetailsProp extends Page<'Hero3/com_HeroInfoPopup'> {
  private hero!: AnyShown;
  /** Whether the hero is shown with all levels at their maximum. */
  private isMaxShow = false;
  /** Whether the hero is shown as an offer of the tavern, not as one whom the player owns. */
  private isFromTavern = false;

  constructor() {
    super('Hero3/com_HeroInfoPopup');
    const block = this.view.getChild('com_skill');
    for (const group of [Group.BATTLE, Group.INTERIOR, Group.TALENT, Group.JOB] as const)
      block.getChild(`btn_chat_${group}`).onClick(this, this.changeList, [group]);
  }

  /** Shows the hero of `record`, beginning with his battle skills. */
  override onDisplay(record: DetailRecord | null = null): boolean {
    // Another player's hero, or the player's own.
    const hero = record && chooseHero(record);
    if (!hero) return false;
    this.hero = hero;
    this.isMaxShow = !!record.isMax;
    this.isFromTavern = !!record.isPub;
    if (!isOtherPlayersHero(record)) QF_SoundManager.playHeroShowSound(hero.id);
    this.drawHeader();
    this.changeList(Group.BATTLE);
    const attributeList = this.view.getChild('lst_prop');
    showAttributes(attributeList, hero.attributes);
    // The page ends below this list.
    fitTo(this, attributeList);
    return true;
  }

  /** Shows the hero's name, level, job and star, and tags that say what he is good at. */
  private drawHeader(): void {
    const { view, hero } = this;
    HeroData.getHeroNameCom(hero, view);
    view.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(hero.lv || 1);
    const job = view.getChild('com_job');
    job.getChild('lod_job').url = HeroData.HERO_JOB[hero.job - 1] ?? '';
    job.getChild('text_job').text = hero.secondJob ? secondJobName(hero.secondJob) : HeroData.getJobName(hero.job);
    view.getChild('com_star').setPage('c_star', hero.star);

    const tags = HeroData.getTip(hero.id);
    const tagList = view.getChild('lst_goodAtList');
    tagList.itemRenderer = (index: number, tag: UiOf<'Hero3/detail_tag'>) => {
      tag.getChild('title').text = HeroData.getTipName(tags[index]);
      // The background has grown with the text.
      tag.width = tag.getChild('img_bg').width;
      press(tag, this, () =>
        openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
          str: HeroData.getTipName(tags[index], DESCRIPTION),
          button: tag,
        }),
      );
    };
    tagList.numItems = tags.length;
  }

  /** Lists one group of the hero's skills, for example his battle skills. */
  private changeList(group: Group): void {
    const { job, secondJob } = this.hero;
    const block = this.view.getChild('com_skill');
    block.setPage('skillType', group);
    // Shows the background. The list that contains this page resets it whenever it draws its rows.
    block.setPage('c_bg', true);
    block.setPage('c_open', secondJob ? JobSkills.LIST : JobSkills.NOTE);
    if (!secondJob) {
      // The note names the two jobs that the hero can choose. Those of job 3 have the ids 301 and 302.
      const jobNames = [secondJobName(100 * job + 1), secondJobName(100 * job + 2)];
      block.getChild('text_nojob').text = TemplateReader.getLanguageById(TWO_JOBS_TEXT, jobNames);
    }

    const cells = skillCells(this.hero, group, this.isMaxShow);
    const skillList = block.getChild(LISTS[group]);
    skillList.itemRenderer = (index: number, item: UiOf<'Hero3/skill_cell'>) => {
      this.drawSkill(cells[index], item);
      const slot = item.getChild('comSlot');
      const isTalent = group === Group.TALENT;
      const isLast = index === cells.length - 1;
      // The talent skill has a cell for each of its levels, with arrows between them.
      slot.setPage('c_arrow', isTalent && !isLast);
      if (isTalent) slot.getChild('text_num').text = TemplateReader.getLanguageById(Text.HERO_LEVEL, index + 1);
    };
    skillList.numItems = cells.length;
    skillList.clearSelection();
  }

  /** Draws a skill; a tap describes it. */
  private drawSkill(cell: SkillCell, item: UiOf<'Hero3/skill_cell'>): void {
    // A skill that the hero uses by exchange shows the portrait of the hero to whom it belongs.
    const isOwnSkill = cell.owner === this.hero.id;
    const portrait = isOwnSkill ? NO_PORTRAIT : cell.owner;
    showSkillOf(item, portrait, cell.skill, cell.level, cell.look, cell.type);
    const slot = item.getChild('comSlot');
    // Locked job skills have their own place for the text.
    const unlockLabel = cell.look === Look.ofJob ? slot.getChild('txt_job') : slot.getChild('txt_mask');
    unlockLabel.text = cell.unlockText;
    const showsMax = cell.isAtTopLevel;
    slot.setPage('c_tips', showsMax);
    press(item, this, (info: PointerInfo) => {
      info.stop();
      openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, {
        str: cell.popupData.join(':'),
        desc: cell.popupDescription,
        type: this.isFromTavern ? SkillOf.OFFERED_HERO : SkillOf.OWNED_HERO,
      });
    });
  }
}

/**
 * The hero to show: another player's hero, whose data `record` contains, or the player's own. A hero whom the player
 * does not own is shown as the hero table describes him; with `isMax`, every hero is shown with the highest levels.
 */
function chooseHero(record: DetailRecord): AnyShown | null {
  const { id = 0, isMax = false, shareType, skChange } = record;
  if (isOtherPlayersHero(record)) {
    const { heroData, PropKey = null, InterPropKey = null } = record;
    if (!heroData) return null;
    return HeroData.inst.getHeroData({ ...copyOf(heroData), skChange }, isMax, PropKey, InterPropKey);
  }
  const ownHero = isMax ? null : HeroData.getHeroAttributes(id);
  if (ownHero) return ownHero;
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
  return row ? HeroData.inst.getHeroData({ ...row, defId: row.id, shareType, skChange }, isMax) : null;
}
