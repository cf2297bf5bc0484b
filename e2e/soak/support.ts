import type { Client } from '#service/testing/client.ts';
import type { Dice } from './dice.ts';
import { untilAnswered } from './untilAnswered.ts';

interface Ticket {
  id: number;
  owner: Client;
  title: string;
  status: string;
  messages: string[];
}

/** People ask for help, and an administrator answers and ends what is settled. */
export const openSupport = (people: Client[], admin: Client, dice: Dice) => {
  const tickets: Ticket[] = [];
  let written = 0;

  const write = async (ticket: Ticket, writer: Client) => {
    written += 1;
    const message = `Message ${written}`;
    await untilAnswered(writer, () => writer.post('/secured/messages', { ticket_id: ticket.id, message }));
    ticket.messages.push(message);
  };
  const ask = (owner: Client) => async () => {
    const asked = { title: `Question ${tickets.length + 1}`, type: 'issue', message: '' };
    const { id } = await untilAnswered(owner, () => owner.post('/secured/tickets', asked));
    const ticket = { id, owner, title: asked.title, status: 'active', messages: [] };
    tickets.push(ticket);
    await write(ticket, owner);
    return 'ticket written';
  };
  const reply = (ticket: Ticket, ends: boolean) => async () => {
    await write(ticket, admin);
    if (ends) {
      ticket.status = 'completed';
      const { id, status } = ticket;
      await untilAnswered(admin, () => admin.patch(`/secured/admin/tickets/${id}`, { status }));
    }
    return `ticket ${ends ? 'completed' : 'answered'}`;
  };

  return {
    /** Decides on the next step; the answer takes it and says what it was. */
    step(): () => Promise<string> {
      const open = tickets.filter(({ status }) => status === 'active');
      const owner = dice.pick(people);
      return open.length === 0 || dice.chance(0.4) ? ask(owner) : reply(dice.pick(open), dice.chance(0.4));
    },
    /** The title of a ticket that must stand in somebody's list. */
    openTicketOf: (email: string) =>
      tickets.findLast(({ owner, status }) => owner.email === email && status === 'active')?.title,
    /** What the administrator finds other than it was written. */
    async faults(): Promise<string[]> {
      const faults: string[] = [];
      for (const { id, title, status, messages } of tickets) {
        const found = await untilAnswered(admin, () => admin.get(`/secured/admin/tickets/${id}`));
        const texts = found.ticketMessages.map(({ message }: { message: string }) => message);
        const [wanted, there] = [
          [title, status, ...messages],
          [found.title, found.status, ...texts],
        ].map(String);
        if (wanted !== there) faults.push(`a ticket was "${wanted}" and is "${there}"`);
      }
      return faults;
    },
  };
};
