const plain = (text: string) => text.toLocaleLowerCase('ja');

/** Whether a list shows the entry with this text while people search for something; for nothing, it shows all. */
export const matchesQuery = (text: string, query: string): boolean => plain(text).includes(plain(query.trim()));
