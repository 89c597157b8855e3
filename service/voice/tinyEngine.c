/*
 * A speech engine for the tests, with the functions that the console calls and hardly anything in them. Its voice
 * models are text files that hold their own description. Its speech is a moment of silence, and behind the sound the
 * WAV file says in a note which voice was to say what.
 */
#include <stdbool.h>
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

struct runtime_options { const char *filename; };
struct synthesizer_options { int32_t acceleration; uint16_t threads; };
struct speech_options { bool raise_questions; };

enum { OK, NO_FILE, NOT_LOADED };

/* The models that are loaded: speech without its model fails, as it does in earnest. */
struct synthesizer { char loaded[4096]; };

enum { RATE = 24000, SOUND_BYTES = RATE / 10 * 2 };
struct chunk { char name[4]; uint32_t size; };
struct wav {
  struct chunk file;
  char kind[4];
  struct chunk format_chunk;
  struct { uint16_t encoding, channels; uint32_t rate, bytes_per_second; uint16_t bytes_per_sample, bits; } format;
  struct chunk sound_chunk;
  uint8_t sound[SOUND_BYTES];
  struct chunk note_chunk;
  char note[2048];
};

static char *read_file(const char *path) {
  FILE *file = fopen(path, "rb");
  if (!file) return NULL;
  char *text = calloc(1, 4096);
  fread(text, 1, 4095, file);
  fclose(file);
  return text;
}

static int32_t read_to(const char *path, void **out) {
  *out = read_file(path);
  return *out ? OK : NO_FILE;
}

const char *voicevox_get_version(void) { return "0.0.1"; }
const char *voicevox_get_onnxruntime_lib_versioned_filename(void) { return "runtime.1"; }
const char *voicevox_error_result_to_message(int32_t code) {
  return code == NOT_LOADED ? "音声モデルが読み込まれていません" : "ファイルを開けませんでした";
}

int32_t voicevox_onnxruntime_load_once(struct runtime_options options, void **out) {
  return read_to(options.filename, out);
}
int32_t voicevox_open_jtalk_rc_new(const char *folder, void **out) {
  char path[4096];
  snprintf(path, sizeof path, "%s/words", folder);
  return read_to(path, out);
}

struct synthesizer_options voicevox_make_default_initialize_options(void) {
  return (struct synthesizer_options){ 0, 7 };
}
int32_t voicevox_synthesizer_new(void *runtime, void *words, struct synthesizer_options options, void **out) {
  if (!runtime || !words || options.threads != 7) return NOT_LOADED;
  *out = calloc(1, sizeof(struct synthesizer));
  return OK;
}

int32_t voicevox_voice_model_file_open(const char *path, void **out) { return read_to(path, out); }
void voicevox_voice_model_file_delete(void *model) { free(model); }
char *voicevox_voice_model_file_create_metas_json(void *model) { return strdup(model); }
void voicevox_json_free(char *text) { free(text); }

int32_t voicevox_synthesizer_load_voice_model(struct synthesizer *synthesizer, const char *model) {
  strncat(synthesizer->loaded, model, sizeof synthesizer->loaded - strlen(synthesizer->loaded) - 1);
  return OK;
}

struct speech_options voicevox_make_default_tts_options(void) { return (struct speech_options){ true }; }
int32_t voicevox_synthesizer_tts(struct synthesizer *synthesizer, const char *text, uint32_t style,
                                 struct speech_options options, uintptr_t *length, uint8_t **wav) {
  char mark[32];
  snprintf(mark, sizeof mark, "\"id\":%u,", style);
  if (!options.raise_questions || !strstr(synthesizer->loaded, mark)) return NOT_LOADED;
  struct wav *made = calloc(1, sizeof *made);
  *made = (struct wav){
    .file = { "RIFF", sizeof *made - sizeof made->file },
    .kind = "WAVE",
    .format_chunk = { "fmt ", sizeof made->format },
    .format = { 1, 1, RATE, RATE * 2, 2, 16 },
    .sound_chunk = { "data", SOUND_BYTES },
    .note_chunk = { "note", sizeof made->note },
  };
  snprintf(made->note, sizeof made->note, "%u %s", style, text);
  *wav = (uint8_t *)made;
  *length = sizeof *made;
  return OK;
}
void voicevox_wav_free(uint8_t *wav) { free(wav); }
