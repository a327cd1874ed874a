import { ComFunConfig } from '../core/ComFunConfig';
import type { MailInfo } from './MailInfo';

/** A mail of the game fills the text of its template, one of a player has its own. */
export function mailTitle(mail: MailInfo): string {
  const { template } = mail;
  return template ? ComFunConfig.formateMail(template.title, mail.strMailTitle.split(',')) : mail.strMailTitle;
}

export function mailText(mail: MailInfo): string {
  const { template } = mail;
  const text = template
    ? ComFunConfig.formateMail(template.content, mail.strMailContent.split(','))
    : mail.strMailContent;
  return text.replaceAll('\\n', '\n');
}
