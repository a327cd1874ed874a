import { postName } from '../core/names';
import { ComFunConfig } from '../core/ComFunConfig';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { postBenefits } from './posts';

const GIVEN = 601867;
const WON = 601869;
const BY_CONTEST = '1';

/** The player has another post. */
export class LegionJobChangeWnd extends QF_Window<'Common/win_position'> {
  private lines: string[] = [];

  constructor() {
    super('Common/win_position');
    this.view.getChild('lod_bg').url = ResConfig.getLegionBg();
    this.view
      .getChild('lis_infor')
      .setRenderer(this, (index: number, item: UiOf<'Common/win_position.lis_infor_item'>) => {
        item.getChild('text').text = this.lines[index];
      });
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const { ownJob, legionFlagName, legionName, m_nLegionMark, m_nJobGetType } = LegionData.inst;
    if (!ownJob) return true;
    const [who, how] = m_nLegionMark.split(',');
    const isWon =
      how === BY_CONTEST || (m_nJobGetType !== LegionData.LEGION_ZHIDU_JUNZHU && ownJob !== LegionData.LEGION_JOB_1);
    const post = postName(ownJob);
    view.getChild('text_legion').text = ComFunConfig.getFormatName(legionFlagName, legionName);
    view.getChild('text_desc').text = TemplateReader.getLanguageById2(isWon ? WON : GIVEN, who, post);
    this.lines = postBenefits(true).map((line) => line.replaceAll('|', '\n'));
    view.getChild('lis_infor').numItems = this.lines.length;
    view.getTransition('ani_show').play();
    return true;
  }

  override onHide(): void {
    super.onHide();
    LegionLogic.sendChangeJobMark();
  }
}
