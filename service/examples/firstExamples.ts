/**
 * What the catalogue holds at first, by category: a name, tags, and the text as people write it, with an empty line
 * between paragraphs. "[#…#]" is a field to fill in, "{today}" a date; a language makes it code.
 */
export type FirstExample = readonly [name: string, tags: string, text: string, language?: string];

export const FIRST_EXAMPLES: Readonly<Record<string, readonly FirstExample[]>> = {
  Apps: [
    [
      'Chat: I will be late',
      'chat team meeting',
      'I am running about [#minutes#] minutes late. Please start without me, I will catch up with the notes.',
    ],
    ['Chat: back in a moment', 'chat team', 'Stepping away for a moment. I will be back at [#time#].'],
    [
      'Video call invitation',
      'calendar meeting',
      'Let us talk it through in a short call.\n\n**Topic:** [#topic#]\n**When:** [#day_and_time#]\n**Link:** [#link#]',
    ],
    [
      'Shared document: please comment',
      'documents review',
      'I have shared "[#document#]" with you. Please leave your comments in the document itself by [#day#], so that we have them all in one place.',
    ],
    [
      'Ticket: steps to reproduce',
      'tickets bug',
      '**What happens**\n[#what_happens#]\n\n**What should happen**\n[#what_should_happen#]\n\n**Steps**\n\n1. [#first_step#]\n2. [#second_step#]\n\n**Version and system:** [#version#]',
    ],
    ['Spreadsheet: share of a total', 'spreadsheet formula', '=IFERROR([#part#]/[#total#],0)', 'text'],
    [
      'Calendar: out of office',
      'calendar absence',
      'I am out of the office from [#first_day#] to [#last_day#]. For anything urgent please write to [#colleague#].',
    ],
  ],
  Autocorrect: [
    ['asap: as soon as possible', 'shorthand', 'as soon as possible'],
    ['btw: by the way', 'shorthand', 'by the way'],
    [
      'lmk: let me know if you have any questions',
      'shorthand mail',
      'Please let me know if you have any questions.',
    ],
    ['tyvm: thank you very much', 'shorthand mail', 'Thank you very much'],
    ['recieve: receive', 'spelling', 'receive'],
    ['seperate: separate', 'spelling', 'separate'],
    ['definately: definitely', 'spelling', 'definitely'],
    ['eod: by the end of the day', 'shorthand', 'by the end of the day'],
  ],
  'Coding/Scripting': [
    [
      'Function with a comment',
      'javascript function',
      '/**\n * [#what_it_does#]\n */\nconst [#name#] = ([#parameters#]) => {\n  \n};\n',
      'javascript',
    ],
    [
      'Fetch JSON with an error check',
      'javascript http',
      "const response = await fetch('[#address#]');\nif (!response.ok) throw new Error(`The server answered ${response.status}.`);\nconst data = await response.json();\n",
      'javascript',
    ],
    [
      'Read a CSV file',
      'python csv',
      "import csv\n\nwith open('[#file#]', newline='', encoding='utf-8') as file:\n    for row in csv.DictReader(file):\n        print(row)\n",
      'python',
    ],
    [
      'Select the newest rows',
      'sql query',
      'SELECT *\nFROM [#table#]\nWHERE created_at >= CURRENT_DATE - 7\nORDER BY created_at DESC\nLIMIT 100;\n',
      'mysql',
    ],
    [
      'Code review: a suggestion',
      'review team',
      'This works. One suggestion: [#suggestion#]\n\nThe reason: [#reason#]. It need not hold up this change.',
    ],
    [
      'Pull request description',
      'git review',
      '## What changes\n\n[#what_changes#]\n\n## Why\n\n[#why#]\n\n## How it was tried\n\n- [#how_it_was_tried#]',
      'markdown',
    ],
    [
      'HTML page',
      'html',
      '<!doctype html>\n<html lang="en">\n  <head>\n    <meta charset="utf-8">\n    <meta name="viewport" content="width=device-width">\n    <title>[#title#]</title>\n  </head>\n  <body>\n    <h1>[#title#]</h1>\n  </body>\n</html>\n',
      'html',
    ],
    [
      'Unit test',
      'javascript test',
      "test('[#what_holds#]', () => {\n  expect([#actual#]).toEqual([#expected#]);\n});\n",
      'javascript',
    ],
  ],
  'Customer Support': [
    [
      'First reply to a question',
      'mail reply',
      'Hello [#name#],\n\nThank you for writing to us. I have read your message about [#topic#] and am looking into it now. You will hear from me by [#day#].\n\nKind regards,\n{me}',
    ],
    [
      'Apology for a delay',
      'mail apology',
      'Hello [#name#],\n\nI am sorry that you had to wait. Your request is still open, and this is where it stands: [#status#].\n\nThank you for your patience. I will write again on [#day#], or sooner if there is news.\n\nKind regards,\n{me}',
    ],
    [
      'Refund confirmed',
      'refund billing',
      'Hello [#name#],\n\nYour refund of [#amount#] for order [#order_number#] is on its way. Depending on your bank it takes 3 to 5 working days until it shows on your account.\n\nKind regards,\n{me}',
    ],
    [
      'Order on its way',
      'order shipping',
      'Hello [#name#],\n\nGood news: order [#order_number#] left our warehouse today. You can follow it here: [#tracking_link#]\n\nKind regards,\n{me}',
    ],
    [
      'More details needed',
      'mail questions',
      'Hello [#name#],\n\nTo find out what went wrong I need a little more from you:\n\n- Which device and version do you use?\n- What did you do right before it happened?\n- What does the message on the screen say? A screenshot helps.\n\nThank you,\n{me}',
    ],
    [
      'Closing a solved request',
      'mail closing',
      'Hello [#name#],\n\nI am glad that it works again. I am closing this request now. Should it come back, just reply to this message and it opens again.\n\nKind regards,\n{me}',
    ],
    [
      'Passing on to a specialist',
      'mail escalation',
      'Hello [#name#],\n\nI have asked our [#team#] team to take a look. They have everything that you have told me, so you need not explain it again. They will reply by [#day#].\n\nKind regards,\n{me}',
    ],
  ],
  General: [
    ['Signature', 'mail signature', 'Kind regards,\n{me}\n[#position#]\n{email}'],
    ["Today's date", 'date', '{today}'],
    [
      'Reminder of an open question',
      'mail reminder',
      'Hello [#name#],\n\nA short reminder: I still need your answer on [#topic#]. Could you let me know by [#day#]?\n\nThank you,\n{me}',
    ],
    [
      'Covering letter for a document',
      'law mail',
      'Dear [#name#],\n\nPlease find enclosed [#document#] in the matter of [#matter#]. Kindly review it, sign where marked and return one copy by {in30days}.\n\nYours sincerely,\n{me}',
    ],
    [
      'Request for an extension',
      'law deadline',
      'Dear [#name#],\n\nIn the matter of [#matter#] (reference [#reference#]) I ask for an extension of the time limit until [#new_date#]. The reason is [#reason#].\n\nYours sincerely,\n{me}',
    ],
    [
      'Note to parents',
      'school mail',
      'Dear parents,\n\nOn [#day#] class [#class#] will [#event#]. Please give your child [#what_to_bring#] and sign the slip below by [#last_day#].\n\nKind regards,\n{me}',
    ],
    [
      'Feedback on homework',
      'school feedback',
      '[#name#], well done: [#what_went_well#].\n\nFor next time: [#what_to_work_on#]. Come and see me if you would like to go through it together.',
    ],
    [
      'Thank you after a meeting',
      'mail meeting',
      'Hello [#name#],\n\nThank you for your time today. As agreed, I will [#next_step#] by [#day#].\n\nKind regards,\n{me}',
    ],
  ],
  Internet: [
    [
      'Answer to a good review',
      'reviews social',
      'Thank you, [#name#]! It means a lot to us that you enjoyed [#what#]. We look forward to seeing you again.',
    ],
    [
      'Answer to a bad review',
      'reviews social',
      'Thank you for telling us, [#name#], and I am sorry that [#what_happened#]. That is not how it should be. Please write to {email}, so that we can put it right.',
    ],
    ['Link with a title', 'html links', '<a href="[#address#]">[#text#]</a>', 'html'],
    [
      'Newsletter: opening lines',
      'newsletter',
      'Hello [#name#],\n\nThis month in three lines:\n\n- [#first_news#]\n- [#second_news#]\n- [#third_news#]',
    ],
    [
      'Connection request',
      'social network',
      'Hello [#name#], I enjoyed your [#talk_or_post#] about [#topic#] and would like to stay in touch.',
    ],
    [
      'Request to link to us',
      'links mail',
      'Hello [#name#],\n\nYour article on [#topic#] was a good read. We have published [#what_we_have#], which may help your readers: [#link#]. If you find it useful, a link would be a pleasure.\n\nKind regards,\n{me}',
    ],
  ],
  Management: [
    [
      'Meeting agenda',
      'meeting agenda',
      '**[#meeting#]**, {today}\n\n1. What has happened since the last time\n2. [#main_topic#]\n3. Decisions\n4. Who does what by when',
    ],
    [
      'Meeting minutes',
      'meeting minutes',
      '**Minutes of [#meeting#]**, {today}\n**Present:** [#present#]\n\n**Decided**\n\n- [#decision#]\n\n**To do**\n\n- [#who#]: [#what#], by [#when#]',
    ],
    [
      'Weekly status',
      'status report',
      '**Done this week**\n\n- [#done#]\n\n**Next week**\n\n- [#next#]\n\n**Where I need help**\n\n- [#help#]',
    ],
    [
      'Feedback in three steps',
      'feedback team',
      'When [#situation#], you [#behaviour#]. The effect was that [#effect#]. What do you think, and how shall we go on?',
    ],
    [
      'Invitation to an interview',
      'hiring mail',
      'Hello [#name#],\n\nThank you for applying as [#position#]. We would like to get to know you. Would [#day_and_time#] suit you? It takes about 45 minutes, and you will meet [#people#].\n\nKind regards,\n{me}',
    ],
    [
      'Refusal of an application',
      'hiring mail',
      'Hello [#name#],\n\nThank you for your interest in the position of [#position#] and for the time that you have given us. We have decided to go on with somebody else. I wish you every success.\n\nKind regards,\n{me}',
    ],
    [
      'Handing over a task',
      'delegation team',
      '**Task:** [#task#]\n**Why it matters:** [#why#]\n**Good enough means:** [#result#]\n**Due:** [#day#]\n\nAsk me whenever something is unclear.',
    ],
  ],
  Marketing: [
    [
      'First contact with a prospect',
      'sales mail',
      'Hello [#name#],\n\n[#company#] has [#occasion#], and that often brings [#problem#] with it. We have helped [#similar_customer#] with the same: [#result#].\n\nWould a call of 15 minutes next week be worth your time?\n\nKind regards,\n{me}',
    ],
    [
      'Follow-up after an offer',
      'sales follow-up',
      'Hello [#name#],\n\nOn [#day#] I sent you our offer for [#product#]. Is there anything that you miss in it, or a question that I can answer?\n\nKind regards,\n{me}',
    ],
    [
      'Offer',
      'sales offer',
      'Hello [#name#],\n\nThank you for the good talk. As promised, here is our offer:\n\n- [#product#], [#quantity#] pieces\n- Price: [#price#]\n- Delivery: [#delivery#]\n\nThe offer stands until {in30days}.\n\nKind regards,\n{me}',
    ],
    [
      'Answer to "too expensive"',
      'sales objections',
      'I understand. May I ask what you compare it with? Our customers usually save [#saving#] within [#time#], so that [#product#] has paid for itself by then.',
    ],
    [
      'Product description',
      'texts shop',
      '**[#product#]** for [#audience#]\n\n[#main_benefit#]\n\n- [#first_feature#]\n- [#second_feature#]\n- [#third_feature#]',
    ],
    [
      'Event announcement',
      'events social',
      'Save the date: [#event#] on [#day#], [#place#]. [#why_come#]\n\nRegister here: [#link#]',
    ],
    [
      'Request for a testimonial',
      'customers mail',
      'Hello [#name#],\n\nYou have been working with [#product#] for [#time#] now. Would you share two or three sentences about it? We would like to show them, with your name, on our website.\n\nThank you,\n{me}',
    ],
  ],
  Medical: [
    [
      'Progress note (SOAP)',
      'notes soap',
      '**Subjective:** [#complaint#]\n\n**Objective:** BP [#blood_pressure#], HR [#heart_rate#], T [#temperature#]. [#findings#]\n\n**Assessment:** [#assessment#]\n\n**Plan:** [#plan#]',
    ],
    [
      'Referral letter',
      'letters referral',
      'Dear colleague,\n\nThank you for seeing [#patient#], born [#date_of_birth#], with [#problem#] since [#since#].\n\n**History:** [#history#]\n**Medication:** [#medication#]\n**My question:** [#question#]\n\nKind regards,\n{me}',
    ],
    [
      'Appointment reminder',
      'appointments',
      'Dear [#name#],\n\nThis is a reminder of your appointment on [#day#] at [#time#]. Please bring your insurance card and a list of your medication. If you cannot come, let us know at least 24 hours ahead.\n\nYour practice team',
    ],
    [
      'Test results are in',
      'results mail',
      'Dear [#name#],\n\nThe results of your tests of [#day#] have arrived. Please call us on [#phone#] to talk them over with your doctor.\n\nYour practice team',
    ],
    [
      'Normal heart and lungs',
      'notes examination',
      'Heart: regular rate and rhythm, no murmurs. Lungs: clear to auscultation on both sides, no wheezes or crackles.',
    ],
    [
      'Certificate of sick leave',
      'letters certificate',
      '{today}\n\nTo whom it may concern\n\n[#patient#] was seen in my practice today and is unfit for work from [#first_day#] up to and including [#last_day#].\n\n{me}',
    ],
    [
      'Consent was given',
      'notes consent',
      'I have explained [#procedure#], its benefits, risks and alternatives to the patient. Questions were answered. The patient understood and agreed.',
    ],
  ],
  'Non-English': [
    [
      'German: reply to a customer',
      'german mail',
      'Guten Tag [#name#],\n\nvielen Dank für Ihre Nachricht. Ich kümmere mich darum und melde mich bis [#day#] bei Ihnen.\n\nFreundliche Grüße\n{me}',
    ],
    [
      'French: reply to a customer',
      'french mail',
      "Bonjour [#name#],\n\nMerci pour votre message. Je m'en occupe et je reviens vers vous d'ici [#day#].\n\nCordialement,\n{me}",
    ],
    [
      'Spanish: reply to a customer',
      'spanish mail',
      'Hola, [#name#]:\n\nGracias por su mensaje. Me ocupo de ello y le respondo antes del [#day#].\n\nUn cordial saludo,\n{me}',
    ],
    [
      'Italian: reply to a customer',
      'italian mail',
      'Buongiorno [#name#],\n\ngrazie per il Suo messaggio. Me ne occupo e Le rispondo entro [#day#].\n\nCordiali saluti,\n{me}',
    ],
    [
      'Portuguese: reply to a customer',
      'portuguese mail',
      'Olá, [#name#],\n\nObrigado pela sua mensagem. Vou cuidar disso e respondo até [#day#].\n\nAtenciosamente,\n{me}',
    ],
    [
      'German: invoice enclosed',
      'german billing',
      'Guten Tag [#name#],\n\nanbei erhalten Sie die Rechnung [#number#] über [#amount#]. Bitte überweisen Sie den Betrag bis zum {in30days}.\n\nFreundliche Grüße\n{me}',
    ],
    [
      'French: invoice enclosed',
      'french billing',
      "Bonjour [#name#],\n\nVeuillez trouver ci-joint la facture [#number#] d'un montant de [#amount#], à régler avant le {in30days}.\n\nCordialement,\n{me}",
    ],
  ],
};
