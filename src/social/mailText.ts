import { ComFunConfig } from '../core/ComFunConfig';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import type { MailInfo } from './MailInfo';

/**
 * Template id of mails with a prize for the rank of the player's server. The arguments of their title are server names.
 */
const PLACE_OF_SERVER = 1120;

/** Title of a mail. Mails of the game use the text of their template, mails of players their own. */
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
