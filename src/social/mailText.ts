import { ComFunConfig } from '../core/ComFunConfig';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import type { MailInfo } from './MailInfo';

/** A prize for the place of the player's server. */
const PLACE_OF_SERVER = 1120;

/** A mail of the game fills the text of its template, one of a player has its own. */
export function mailTitle(mail: MailInfo): string {
  const { template, nMailTemID, strMailTitle } = mail;
  if (!template) return strMailTitle;
  const values = strMailTitle.split(',');
  const isOfServer = nMailTemID === PLACE_OF_SERVER;
  return ComFunConfig.formateMail(
    template.title,
    isOfServer ? values.map((name) => CrossServerLogic.inst.asPlayersKnow(name)) : values,
  );
}

export function mailText(mail: MailInfo): string {
  const { template } = mail;
  const text = template
    ? ComFunConfig.formateMail(template.content, mail.strMailContent.split(','))
    : mail.strMailContent;
  return text.replaceAll('\\n', '\n');
}
