export * from './listen';
export * from './speakableText';
export * from './speechPlayer';
export * from './speechReports';
export * from './speechSession';
export * from './speechVoice';
export * from './TicketStatusSpeechSettings';
export * from './ticketReports';
