# Makes a C function of the examples in each public header, and runExamples(), which calls them all.
#
# An example is a paragraph of a comment that is indented and whose first line is a statement. A later one sees the
# names of those before it in the same comment. Every function that returns a status is replaced by a macro that checks
# it.

function endExamples(kept) {
    for (; open > kept; --open) code = code "}\n"
}

FNR == 1 {
    endExamples(0)
    name = FILENAME
    gsub(/.*\/|\.h$/, "", name)
    code = code "static void " name "Examples(void) {\n"
    calls = calls "    " name "Examples();\n"
    open = 1
}

/^StatusCode kro/ {
    called = substr($2, 1, index($2, "(") - 1)
    print "#define " called "(...) expectOk(" called "(__VA_ARGS__), \"" called "\")"
}

{ isIndented = /^ \*     / }
!isIndented { inExample = 0 }
isIndented && previous == " *" && /;( +\/\/.*)?$/ {
    code = code "{\n#line " FNR " \"" FILENAME "\"\n"
    ++open
    inExample = 1
}
inExample {
    line = substr($0, 8)
    sub(/ \*\/$/, "", line)
    code = code line "\n"
}
/\*\/$/ { endExamples(1) }
{ previous = $0 }

END {
    endExamples(0)
    print code "static void runExamples(void) {\n" calls "}"
}
