import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { rewardTarget } from '../ui/widgets/flyRewards';
import { showRewards } from '../ui/widgets/showRewards';
import { showDrawCost } from './drawControls';
import { type Drawn, rewardEntry } from './drawnReward';
import { askForMissingWishes, isOpenPubWish } from './missingWishes';
import { PubLogic } from './PubLogic';
import { PubTab } from './PubTab';

/** `status` of the reward window that shows its button "try again". */
const WITH_AGAIN_BUTTON = 1;

/** Shows the rewards in a list, with a button to draw again. */
export function showList(tab: PubTab, buyType: number, reward: Drawn[], gift: string[]): void {
  const whenShown = Callback.of(null, () => offerNextDraw(tab, buyType));
  showRewards(reward.map(rewardEntry), { gift }, whenShown);
}

/**
 * Adds a button to the reward window that draws again from the same pool. If the player closes the window instead, asks
 * him for new wishes when the draw has fulfilled the last one.
 */
function offerNextDraw(tab: PubTab, buyType: number): void {
  const rewardWindow = ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_OBTAIN_DIALOG)!;
  const hasWishes = tab !== PubTab.Normal;
  const askForWishes = () => isOpenPubWish(tab);
  const closeWithoutAsking = () => {
    rewardWindow.onCallbackClose(null, () => {});
    rewardWindow.closeInterface();
  };
  rewardWindow.setStatus({ status: WITH_AGAIN_BUTTON });
  showDrawCost(rewardWindow.view.getChild('com_cost'), tab, buyType);
  if (hasWishes) rewardWindow.onCallbackClose(null, askForWishes);
  rewardWindow.onCallbackAgain(null, () => {
    closeWithoutAsking();
    drawAgain(tab, buyType);
  });
}

/** Requests another draw, but only if the player has made all wishes. */
export function drawAgain(tab: PubTab, buyType: number): void {
  const hasWishes = tab !== PubTab.Normal;
  const areWishesMissing = hasWishes && askForMissingWishes(tab);
  if (!areWishesMissing) PubLogic.onBuyMB(tab, buyType);
}

/** Opens the animation of a draw. If one is still playing, the rewards are only added to the list at its end. */
export function showOneByOne(tab: PubTab, buyType: number, reward: Drawn[], gift: string[]): void {
  const createIfMissing = false;
  const animation = ManageBasis.PanelManage.getPanelById(PanelManageIdx.PUB_SHOW, createIfMissing);
  if (animation?.isPlaying()) {
    animation.gather(reward, gift);
    return;
  }
  GameEventManager.event(GameEventType.PUB_SHOW);
  // In the tutorial, a draw from the senior troop pool ends its step as soon as the animation opens.
  const whenShown = tab === PubTab.Army_Senior ? thenGuideDone() : null;
  openPanel(PanelManageIdx.PUB_SHOW, { tab, buyType, reward, gift }, whenShown);
}

/** Lets a reward fly from the middle of the screen to the main interface. */
export function flyFromCentre(data: string): void {
  ManageBasis.TweenEffect?.createGetItemEffect(
    Object.assign(new ItemEffectTweenData(), {
      data,
      dropComX: stage.width / 2,
      dropComY: stage.height / 2,
      targetCom: rewardTarget(),
      isForceShowTargetCom: true,
    }),
  );
}
