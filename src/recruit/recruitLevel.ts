import { PubData } from './PubData';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiProgressBar } from '../engine/ui/UiProgressBar';
import { PubLogic } from './PubLogic';

/**
 * Shows the recruit level and the progress to the next one on the page of a pool. The button opens the rewards of the
 * levels, and has a red dot if one can be claimed.
 */
export function refreshFeedBackCom(item: {
  getChild(name: 'text_feedback'): { text: string };
  getChild(name: 'com_bar'): UiProgressBar<'Common/bar_gold'>;
  getChild(name: 'btn_feedback'): UiOf<'Pub/level_button'>;
}): void {
  const { recuitLv: level, recruitCount: drawCount } = PubData.current;
  // The first row is that of level 1, so this is the row of the next level.
  const nextLevel = TemplateReader.getTemplateArray(TemplateReader.PUBFEEDBACK)[level];
  item.getChild('text_feedback').text = TemplateReader.getLanguageById(Text.RECRUIT_LEVEL, [level]);
  const bar = item.getChild('com_bar');
  bar.max = nextLevel ? nextLevel.data : 1;
  bar.value = nextLevel ? drawCount : 1;
  bar.getChild('title').text = nextLevel ? `${drawCount}/${nextLevel.data}` : TemplateReader.getLanguageById(Text.MAX);
  const button = item.getChild('btn_feedback');
  const hasReward = PubLogic.isFreeReward();
  button.getChild('ani_circle').visible = hasReward;
  button.getChild('img_red').visible = hasReward;
  button.offClick(openLvPreview, openLvPreview);
  button.onClick(openLvPreview, openLvPreview);
}

function openLvPreview(): void {
  openPanel(PanelManageIdx.PUB_FEED_BOX);
}
