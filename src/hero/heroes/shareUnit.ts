import { ManageBasis } from '../../core/ManageBasis';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { ChatLink } from '../../social/chatLinks';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import type { ArmyClassData } from '../troops/ArmyClassData';
import type { HeroDataClass } from './HeroDataClass';

type Shared = { hero: HeroDataClass } | { troops: ArmyClassData };

/** Sends a chat message with a link that shows the player's hero or troops. */
function share(unit: Shared, strChannel: ChatTypeInterface): void {
  const isHero = 'hero' in unit;
  ChatLogic.sendChatLinkInfo({
    chatLinkID: isHero ? ChatLink.HERO : ChatLink.TROOP,
    strChannel,
    linkValue: isHero ? heroLink(unit.hero) : troopLink(unit.troops),
    linkText: CharData.charName,
  });
}

const heroLink = ({ uid, id, rank, lv, star, potential: quality }: HeroDataClass): string =>
  [CharData.playerUid, uid, id, rank, lv, star, quality].join(':');

/** Troop types have no rank: their links have the quality in its place too. */
const troopLink = ({ uid, id, lv, star, quality }: ArmyClassData): string =>
  [CharData.playerUid, uid, id, quality, lv, star, quality].join(':');

/** Sets up a button that shares a hero or troops in the public chat or in the legion's chat. */
export function shareButton(button: UiComponent, unit: () => Shared | null): ComSelectItem {
  const shareIn = (channel: () => ChatTypeInterface) => () => {
    const shown = unit();
    if (shown) share(shown, channel());
  };
  // During a contest between servers, the players of all these servers share the public chat.
  const publicChannel = () =>
    ManageBasis.CrossServerLogic.isCrossService()
      ? ChatTypeInterface.CHAT_TYPE_FW_CROWW
      : ChatTypeInterface.CHAT_TYPE_WORLD;
  return ComSelectItem.setSelectItem(
    button,
    shareIn(publicChannel),
    shareIn(() => ChatTypeInterface.CHAT_TYPE_LEGION),
  );
}
