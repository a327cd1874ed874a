import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { BubblePosition } from '../../ui/widgets/CommonBoxReviewData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { repeatWhile } from '../repeatWhile';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';
import { starBoxes, type StarBox } from './trialRules';
import type { TrialChapter } from './YXSLLogicData';

/** Most stars that the player can have in a chapter. */
export const STARS_PER_CHAPTER = 15;
const STARS_PER_BOX = 5;
const BOXES = { 5: 'btn_star5', 10: 'btn_star10', 15: 'btn_star15' } as const;

/** The player's stars in a chapter of the hero trials, and the chests that he gets for them. */
export class StarChests {
  constructor(private readonly view: UiOf<'FuBen/ChapterHero'>) {
    view.getChild('bar_star').max = STARS_PER_CHAPTER;
  }

  private get trials() {
    return InstanceYXSLLogic.data;
  }

  upStar(chapter: TrialChapter): void {
    const { view } = this;
    const stars = this.trials.starsOf(chapter.id);
    view.getChild('bar_star').value = stars;
    view.getChild('text_star').text = `${stars}/${STARS_PER_CHAPTER}`;
    for (const box of starBoxes(chapter.starReward)) if (box.stars in BOXES) this.drawBox(chapter.id, box);
  }

  /** Draws a chest for stars. A tap claims it, or shows its contents while it cannot be claimed. */
  private drawBox(chapterId: number, { stars, reward }: StarBox): void {
    const box = this.view.getChild(BOXES[stars as keyof typeof BOXES]);
    const isClaimed = this.trials.claimed(chapterId).includes(stars);
    const isClaimable = !isClaimed && this.trials.starsOf(chapterId) >= stars;
    const picture = stars / STARS_PER_BOX + 1;
    box.icon = `ui://Common/box${picture}${isClaimed ? '_open' : ''}`;
    box.getChild('img_bg').visible = isClaimable;
    repeatWhile(isClaimable, box.getTransition('box'));
    box.offAll(this);
    box.onClick(this, () => {
      if (isClaimable) InstanceYXSLLogic.sendHeroTrialsReward({ chapterId, star: stars });
      else openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward, ArrowState: BubblePosition.BELOW, BoxCom: box });
    });
    // A bubble above an unclaimed chest shows an item in it that unlocks a troop.
    announceStandard(box, isClaimed ? '' : reward);
  }
}

/** A bubble above a chest announces an item that unlocks a troop, if the chest contains one. */
function announceStandard(box: UiButton<'FuBen/star_chest'>, rewards: string): void {
  const standard = splitList(rewards).findLast(unlocksTroop);
  box.setPage('c_icon', !!standard);
  if (standard) ComSlot.setComSlot(box.getChild('btn_item').getChild('com_item'), standard);
  repeatWhile(!!standard, box.getTransition('ani_bubble'));
}

function unlocksTroop(reward: string): boolean {
  const item = itemRow(reward.split(':')[1]);
  return item?.type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && item.funid === 1;
}
