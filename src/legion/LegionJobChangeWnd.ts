import { postName } from '../core/names';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { postBenefits } from './posts';
import { Job } from './postRules';

const GIVEN_TEXT = 601867;
const WON_TEXT = 601869;
const BY_CONTEST = '1';

/** Announces that the player has got another post. */
export class LegionJobChangeWnd extends QF_Window<'Common/win_position'> {
  private benefits: string[] = [];

  constructor() {
    super('Common/win_position');
    this.view.getChild('lod_bg').url = ResConfig.getLegionBg();
    this.view
      .getChild('lis_infor')
      .setRenderer(this, (index: number, item: UiOf<'Common/win_position.lis_infor_item'>) => {
        item.getChild('text').text = this.benefits[index];
      });
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.update();
    // Updates the texts, since the post may change again while this window is open.
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.update);
    this.view.getTransition('ani_show').play();
    return true;
  }

  /** Shows the player's new post with its benefits, and who has given it to him or held it before. */
  private update(): void {
    const { view } = this;
    const { ownJob, legionFlagName, legionName } = LegionData.inst;
    const hasLeftLegion = !ownJob;
    if (hasLeftLegion) return;
    view.getChild('text_legion').text = ComFunConfig.getFormatName(legionFlagName, legionName);
    view.getChild('text_desc').text = originOfPost();
    this.benefits = benefitTexts();
    view.getChild('lis_infor').numItems = this.benefits.length;
  }

  override onHide(): void {
    super.onHide();
    // The player has seen the news: the server must not send it again.
    LegionLogic.sendChangeJobMark();
  }
}

/** A text for each benefit of the player's post. A benefit can have several lines. */
function benefitTexts(): string[] {
  // `postBenefits` splits its text at line breaks: until then, "|" stands for those within a benefit.
  const separateByBars = true;
  return postBenefits(separateByBars).map((benefit) => benefit.replaceAll('|', '\n'));
}

/** Says who has given the player his new post or, if he has won it in a contest, who held it before. */
function originOfPost(): string {
  const { ownJob, m_nLegionMark: postChange, m_nJobGetType } = LegionData.inst;
  const arePostsWon = m_nJobGetType !== LegionData.LEGION_ZHIDU_JUNZHU && ownJob !== Job.LEADER;
  // "name,contest". If the second part is missing, the legion's way to fill posts decides.
  const [giverOrLoser, contest = arePostsWon ? BY_CONTEST : ''] = postChange.split(',');
  const text = contest === BY_CONTEST ? WON_TEXT : GIVEN_TEXT;
  return TemplateReader.getLanguageById2(text, giverOrLoser, postName(ownJob));
}
