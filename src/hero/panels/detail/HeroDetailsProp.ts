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
import { Look, showSkillOf } from '../shared/skillCell';
import { showAttributes } from './attributeList';
import type { DetailRecord } from './detailRecords';
import { fitTo } from './fitTo';
import { Page } from '../../../ui/framework/Page';
import { type AnyShown, Group, type SkillCell, skillCells } from './detailSkills';

const TWO_JOBS_TEXT = 212042;
const LISTS = ['lst_skillList', 'lst_skillList', 'lst_skillList2', 'lst_jobskill'] as const;

/** The hero to show: the player's own hero, another player's hero, or a preview from the hero table. */
function chooseHero(record: DetailRecord): AnyShown | null {
  const { shareType, id = 0, isMax = false, heroData = null, PropKey = null, InterPropKey = null, skChange } = record;
  if (!shareType)
    return heroData && HeroData.inst.getHeroData({ ...copyOf(heroData), skChange }, isMax, PropKey, InterPropKey);
  const ownHero = isMax ? null : HeroData.getHeroAttributes(id);
  if (ownHero) return ownHero;
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
  return row ? HeroData.inst.getHeroData({ ...row, defId: row.id, shareType, skChange }, isMax) : null;
}

/** Name, tags, skills and attributes of a hero. */
export class HeroDetailsProp extends Page<'Hero3/com_HeroInfoPopup'> {
  private hero!: AnyShown;
  private isMaxShow = false;
  private fromTavern = false;

  constructor() {
    super('Hero3/com_HeroInfoPopup');
    const block = this.view.getChild('com_skill');
    for (const group of [0, 1, 2, 3] as const)
      block.getChild(`btn_chat_${group}`).onClick(this, this.changeList, [group]);
  }

  override onDisplay(record: DetailRecord | null = null): boolean {
    const hero = record && chooseHero(record);
    if (!hero) return false;
    this.hero = hero;
    this.isMaxShow = !!record.isMax;
    this.fromTavern = !!record.isPub;
    if (record.shareType) QF_SoundManager.playHeroShowSound(hero.id);
    this.drawHeader();
    this.changeList(Group.battle);
    const list = this.view.getChild('lst_prop');
    showAttributes(list, hero.attributes);
    fitTo(this, list);
    return true;
  }

  private drawHeader(): void {
    const { view, hero } = this;
    HeroData.getHeroNameCom(hero, view);
    view.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(hero.lv || 1);
    const job = view.getChild('com_job');
    job.getChild('lod_job').url = HeroData.HERO_JOB[hero.job - 1] ?? '';
    job.getChild('text_job').text = hero.secondJob ? secondJobName(hero.secondJob) : HeroData.getJobName(hero.job);
    view.getChild('com_star').setPage('c_star', hero.star);
    const tags = HeroData.getTip(hero.id);
    const list = view.getChild('lst_goodAtList');
    list.itemRenderer = (index: number, tag: UiOf<'Hero3/detail_tag'>) => {
      tag.getChild('title').text = HeroData.getTipName(tags[index], 0);
      tag.width = tag.getChild('img_bg').width;
      press(tag, this, () =>
        openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
          str: HeroData.getTipName(tags[index], 1),
          button: tag,
        }),
      );
    };
    list.numItems = tags.length;
  }

  private changeList(group: Group): void {
    const { hero } = this;
    const block = this.view.getChild('com_skill');
    block.setPage('skillType', group);
    block.setPage('c_bg', 1);
    block.setPage('c_open', hero.secondJob ? 0 : 1);
    if (!hero.secondJob)
      block.getChild('text_nojob').text = TemplateReader.getLanguageById(TWO_JOBS_TEXT, [
        secondJobName(100 * hero.job + 1),
        secondJobName(100 * hero.job + 2),
      ]);
    const cells = skillCells(hero, group, this.isMaxShow);
    const list = block.getChild(LISTS[group]);
    list.itemRenderer = (index: number, item: UiOf<'Hero3/skill_cell'>) =>
      this.drawSkill(cells[index], item, group === Group.talent ? index + 1 : 0, index === cells.length - 1);
    list.numItems = cells.length;
    list.clearSelection();
  }

  /** `talent` is the number of a talent skill, counted from 1; 0 for other skills. */
  private drawSkill(cell: SkillCell, item: UiOf<'Hero3/skill_cell'>, talent: number, last: boolean): void {
    showSkillOf(
      item,
      cell.owner === this.hero.id ? 0 : cell.owner,
      cell.skill,
      talent || cell.level,
      cell.look,
      cell.type,
    );
    const slot = item.getChild('comSlot');
    for (const [controller, page] of [
      ['c_tpye', 0],
      ['c_arrow', talent && !last ? 1 : 0],
      ['c_tips', cell.top ? 1 : 0],
    ] as const)
      slot.setPage(controller, page);
    if (talent) slot.getChild('text_num').text = TemplateReader.getLanguageById(Text.HERO_LEVEL, talent);
    slot.getChild(cell.look === Look.ofJob ? 'txt_job' : 'txt_mask').text = cell.mask;
    press(item, this, (info: PointerInfo) => {
      info.stop();
      openPanel(PanelManageIdx.COMMON_HERO_SKILL_TIPS, {
        str: cell.tip.join(':'),
        desc: cell.desc,
        type: this.fromTavern ? 1 : 0,
      });
    });
  }
}
