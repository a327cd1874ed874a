import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { text } from '../../core/languageText';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/vip/VipData';
import { VipLogic } from '../../shop/vip/VipLogic';
import { EveDemonArmyData } from '../EveDemonArmyData';
import { MessageBoxKind } from '../../core/MessageBoxKind';

// The button that attacks the demon army. Each player has some attempts a day and can buy more, up to a limit that
// depends on his VIP level.

const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;
const BUY_FOR_TEXT = 1106020;

/** Column of the VIP table with the most purchases of attempts in a day. */
const PURCHASES_VIP_COLUMN = 'buyDragon';
const NO_SUCH_LEVEL = -1;
/** Time in which the window for the team closes before the battle is requested. */
const CLOSE_DELAY_MS = 200;

/** Common options of the message boxes about further attempts. */
const QUESTION = { popupID: MessageBoxID.EVE_DEMON_ARMY, state: MessageBoxKind.QUESTION };

/** Number of attempts that the player can buy each day at his VIP level. */
export const purchaseLimit = () => VipData.getVipAnyTimes(PURCHASES_VIP_COLUMN);

export const isLimitHigherWithVip = () => VipData.getNextVipLv(PURCHASES_VIP_COLUMN, purchaseLimit()) !== NO_SUCH_LEVEL;

/** Seconds until the player may attack again. */
export function secondsToWait(): number {
  return Math.max(0, Math.ceil(EveDemonArmyData.inst.nextBattleTime - CharData.time));
}

/**
 * Opens the selection of the team, and then the battle. Without an attempt left, offers another one. If `dialog` is
 * closed meanwhile, the battle does not begin.
 */
export function attack(dialog: object): void {
  if (EveDemonArmyData.inst.count <= 0) {
    buyAttempt(dialog);
    return;
  }
  if (secondsToWait() > 0) {
    prompt(text(Text.NEXT_CHALLENGE_IN, text(Text.SECONDS, secondsToWait())));
    return;
  }
  const requestBattle = () => ManageBasis.classes.CampaginLogic.reqBattleInfo(TYPE, 0);
  openPanel(P.HERO_TEAM_WND, {
    nFormationID: TYPE,
    aryHero: heroCandidates(),
    // The window for the team closes before the battle is requested.
    hCallback: Callback.of(null, () => timer.once(CLOSE_DELAY_MS, dialog, requestBattle)),
  });
}

/** Offers another attempt for gold. At the limit of the player's VIP level, offers a higher level if that helps. */
function buyAttempt(dialog: object): void {
  const arePaymentsHidden = SysGameConfig.NOSHOWPAYFLAG;
  if (arePaymentsHidden) return;
  const bought = VipData.getBuyCount(TYPE);
  if (bought < purchaseLimit()) {
    const price = TemplateReader.getPurchaseCost(TYPE, bought);
    openPanel(P.COMMON_MESSAGEBOX, {
      ...QUESTION,
      title: text(Text.NOTICE),
      state: MessageBoxKind.HIDEABLE_QUESTION,
      price,
      // Closes the question if an attempt has been bought meanwhile, because the price rises.
      about: () => VipData.getBuyCount(TYPE),
      content: text(BUY_FOR_TEXT, price),
      okHandler: Callback.of(null, () => payForAttempt(dialog, price)),
    });
  } else if (isLimitHigherWithVip())
    openPanel(P.COMMON_MESSAGEBOX, {
      ...QUESTION,
      title: text(Text.NOTICE),
      content: text(Text.MORE_WITH_HIGHER_VIP),
      okHandler: Callback.of(null, () => openPanel(P.RECHARGE_DLG)),
    });
  else openPanel(P.COMMON_MESSAGEBOX, { ...QUESTION, title: text(Text.NOTICE), content: text(Text.NONE_TO_BUY_TODAY) });
}

/** Buys an attempt and uses it at once. */
function payForAttempt(dialog: object, price: number): void {
  if (!CharData.isShortOfGold(price))
    VipLogic.sendCampaignTogetherBuyPurchase(
      TYPE,
      Callback.of(null, () => attack(dialog)),
    );
}
